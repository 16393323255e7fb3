import { isDesktop } from '../../foundation/page/rootScope';
import { $ } from '../../foundation/utils';

/**
 * Enter clicks on the map, under the cross that shows while keys lead it. So whoever takes the map's clicks, such as the
 * route planner, can be used without a pointer.
 */
export function clickByKeys(canvas: HTMLElement): void {
  const { classList } = canvas.closest('#tessera-map')!;
  let isLed = false;

  const showCross = () => classList.toggle('led-by-keys', isLed && document.activeElement === canvas);

  function click() {
    const cross = $('#picker-dot')!;
    // A screen that takes the map's upper part hides it.
    if (!classList.contains('led-by-keys') || getComputedStyle(cross).visibility === 'hidden') return;
    const { left, top, width, height } = cross.getBoundingClientRect();
    const [clientX, clientY] = [left + width / 2, top + height / 2];
    canvas.dispatchEvent(new MouseEvent('click', { bubbles: true, clientX, clientY }));
  }

  function onkeydown({ key, target, repeat }: KeyboardEvent) {
    const isOnMap = key === 'Enter' && target === canvas;
    if (isOnMap && !repeat) click();
    if (isOnMap || !/^(Tab|Enter|Arrow)/.test(key)) return;
    // Who types on a phone's screen goes on with the finger.
    isLed = isDesktop || !(target as Element).matches('input, textarea');
    showCross();
  }

  function onpointerdown() {
    isLed = false;
    showCross();
  }

  addEventListener('keydown', onkeydown, true);
  addEventListener('pointerdown', onpointerdown, true);
  canvas.addEventListener('focus', showCross);
  canvas.addEventListener('blur', showCross);
}
