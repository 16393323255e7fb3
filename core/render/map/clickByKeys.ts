import { $ } from '../../foundation/utils';

/**
 * Enter clicks on the map, under the cross that shows while keys lead it. So whoever takes the map's clicks, such as the
 * route planner, can be used without a pointer.
 */
export function clickByKeys(canvas: HTMLElement): void {
  const cross = $('#picker-dot')!;
  const showCross = (isLed: boolean) => cross.classList.toggle('led-by-keys', isLed);
  // A screen that takes the map's upper part hides it.
  const isShown = () => cross.matches('.led-by-keys') && getComputedStyle(cross).visibility === 'visible';

  canvas.addEventListener('focus', () => showCross(canvas.matches(':focus-visible')));
  canvas.addEventListener('blur', () => showCross(false));
  canvas.addEventListener('pointerdown', () => showCross(false));
  canvas.addEventListener('keydown', ({ key, repeat }) => {
    if (key.startsWith('Arrow')) showCross(true);
    if (key !== 'Enter' || repeat || !isShown()) return;
    const { left, top, width, height } = cross.getBoundingClientRect();
    const [clientX, clientY] = [left + width / 2, top + height / 2];
    canvas.dispatchEvent(new MouseEvent('click', { bubbles: true, clientX, clientY }));
  });
}
