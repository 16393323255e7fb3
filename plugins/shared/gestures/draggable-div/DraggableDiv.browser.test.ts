import { Drag } from '@kovraCore';
import { expect, test } from 'vitest';
import { DraggableDiv } from './index';

test.each([
  ['moves a strip and a handle', 0, 50, ['start', 'drag']],
  ['lets them be: its menu may never tell of the release', 2, 100, []],
])('the mouse with a button that %s', (_, button, scrollLeft, expected) => {
  const el = document.createElement('div');
  el.style.cssText = 'width: 100px; overflow: auto';
  el.innerHTML = '<div style="width: 500px; height: 10px"></div>';
  document.body.append(el);
  el.scrollLeft = 100;
  const heard: string[] = [];
  const users = [
    new DraggableDiv({ scrollEl: el }),
    new Drag({ el, ondragstart: () => heard.push('start'), ondrag: () => heard.push('drag') }),
  ];
  el.dispatchEvent(new MouseEvent('mousedown', { button, clientX: 10 }));
  window.dispatchEvent(new MouseEvent('mousemove', { clientX: 60 }));
  expect(el.scrollLeft).toBe(scrollLeft);
  expect(heard).toEqual(expected);
  for (const user of users) user.destroy();
  el.remove();
});
