const parts = /\d+/g;

/** Whether white text is hard to read on an `rgb()` colour. */
function isBright(color: string): boolean {
  const [red = 0, green = 0, blue = 0] = (color.match(parts) ?? []).map(
    (part) => (Number(part) / 255) ** 2.2,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.36;
}

/** Makes a marker a pill with a value; `arrow` is markup of our own before it. */
export function setPill(marker: HTMLElement, value: string | number, color: string, arrow = ''): void {
  marker.classList.add('poi-pill');
  marker.classList.toggle('poi-has-wind', arrow !== '');
  marker.classList.toggle('poi-bright', isBright(color));
  marker.dataset.value = String(value);
  marker.style.backgroundColor = color;
  marker.innerHTML = arrow;
}
