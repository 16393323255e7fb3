import { isBright } from './isBright';

/** Makes a marker a pill with a value; `arrow` is markup of our own before it. */
export function setPill(marker: HTMLElement, value: string | number, color: string, arrow = ''): void {
  marker.classList.add('poi-pill');
  marker.classList.toggle('poi-has-wind', arrow !== '');
  marker.classList.toggle('poi-bright', isBright(color));
  marker.dataset.value = String(value);
  marker.style.backgroundColor = color;
  marker.innerHTML = arrow;
}
