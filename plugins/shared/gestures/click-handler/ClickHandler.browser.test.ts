import { broadcast } from '@kovraCore';
import { expect, test } from 'vitest';
import { ClickHandler } from './index';

test('a click does what the nearest element above it says', () => {
  const heard: unknown[] = [];
  const listeners = [
    broadcast.on('rqstOpen', (...args) => heard.push(args)),
    broadcast.on('reloadMobileApp', () => heard.push('reload')),
    broadcast.on('back2home', (...args) => heard.push(['home', ...args])),
  ];
  const el = document.createElement('div');
  el.innerHTML = `<p data-do="sort,name"><b data-do="rqstOpen,settings">1</b><i data-do="bcast,back2home">2</i><u>3</u><s data-do="bcast,reloadMobileApp">4</s><q data-do="rqstOpen,constructor">5</q></p>`;
  document.body.append(el);
  const handler = new ClickHandler({ el, click: (...parts) => heard.push(parts) });

  for (const tag of ['b', 'i', 'u', 's', 'q']) el.querySelector<HTMLElement>(tag)!.click();
  expect(heard).toEqual([['settings'], ['home'], ['sort', 'name']]);

  handler.destroy();
  el.querySelector<HTMLElement>('u')!.click();
  expect(heard).toHaveLength(3);
  listeners.forEach((listener) => broadcast.off(listener));
  el.remove();
});
