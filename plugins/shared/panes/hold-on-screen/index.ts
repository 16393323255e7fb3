const marginPx = 15;

/** Moves the window up by the part of it that would lie below the screen, but not beyond its top. */
function keepOnScreen(element: HTMLElement): void {
  const { top, height } = element.getBoundingClientRect();
  const formerShift = parseFloat(element.style.getPropertyValue('--window-shift')) || 0;
  const placedTop = top + formerShift;
  const neededShift = Math.max(0, placedTop + height + marginPx - innerHeight);
  const shift = Math.min(neededShift, placedTop - marginPx);
  element.style.setProperty('--window-shift', `${Math.round(shift)}px`);
}

/** Keeps a window beside a bubble on the screen by its `--window-shift`, until the function that it yields is called. */
export function holdOnScreen(element: HTMLElement): () => void {
  const place = () => keepOnScreen(element);
  const observer = new ResizeObserver(place);
  observer.observe(element);
  window.addEventListener('resize', place);
  return () => {
    observer.disconnect();
    window.removeEventListener('resize', place);
  };
}
