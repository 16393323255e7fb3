/**
 * Paints an element at once and then, by a timer, goes through a fixed list of colours in a
 * circle.
 */
const colors = [
  '#e53935',
  '#f57f17',
  '#8e24aa',
  '#43a047',
  '#e65100',
  '#1e88e5',
  '#ff8f00',
  '#3949ab',
  '#827717',
  '#d81b60',
  '#00acc1',
  '#558b2f',
  '#5e35b1',
  '#039be5',
  '#00897b',
];
const periodMs = 6000;

/** Gives an element a random background colour and, once started, the next one every six seconds. */
export class ColorCyclingButton {
  private index = Math.floor(Math.random() * colors.length);
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly element: HTMLElement) {
    this.paint();
  }

  start(): void {
    // A second start keeps the running timer, so that destroy can stop it.
    this.timer ??= setInterval(() => {
      this.index = (this.index + 1) % colors.length;
      this.paint();
    }, periodMs);
  }

  destroy(): void {
    clearInterval(this.timer);
    // Cleared so that start can work again.
    this.timer = undefined;
  }

  private paint() {
    this.element.style.backgroundColor = colors[this.index] ?? '';
  }
}
