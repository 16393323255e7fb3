const sampleMs = 100;
const maxSpeed = 500;
const minCoastingSpeed = 10;
const decayMs = 325;
const longestCoastMs = 3000;

/** Scrolls a strip sideways by mouse, with inertia. Touch scrolls it by itself. */
export class DraggableDiv {
  private readonly scrollEl: HTMLElement;
  private isSuspended = false;
  private frame = 0;
  private sampler: ReturnType<typeof setInterval> | undefined;
  private speed = 0;
  private sampledAt = 0;
  private sampledLeft = 0;
  private lastX = 0;

  constructor({ scrollEl }: { scrollEl: HTMLElement }) {
    this.scrollEl = scrollEl;
    scrollEl.addEventListener('mousedown', this.onMouseDown);
  }

  suspend(): void {
    this.isSuspended = true;
  }

  resume(): void {
    this.isSuspended = false;
  }

  destroy(): void {
    this.scrollEl.removeEventListener('mousedown', this.onMouseDown);
    this.stopDragging();
    cancelAnimationFrame(this.frame);
  }

  private readonly onMouseDown = (event: MouseEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    cancelAnimationFrame(this.frame);
    this.stopDragging();
    this.lastX = event.clientX;
    this.speed = 0;
    this.sampledAt = performance.now();
    this.sampledLeft = this.scrollEl.scrollLeft;
    this.sampler = setInterval(this.sampleSpeed, sampleMs);
    window.addEventListener('mousemove', this.onMouseMove);
    window.addEventListener('mouseup', this.onMouseUp);
  };

  private readonly sampleSpeed = () => {
    const now = performance.now();
    const left = this.scrollEl.scrollLeft;
    const sample = (1000 * (left - this.sampledLeft)) / (1 + now - this.sampledAt);
    this.speed = Math.max(-maxSpeed, Math.min(maxSpeed, 0.8 * sample + 0.2 * this.speed));
    this.sampledAt = now;
    this.sampledLeft = left;
  };

  private readonly onMouseMove = (event: MouseEvent) => {
    if (this.isSuspended) return;
    this.scrollEl.scrollLeft -= event.clientX - this.lastX;
    this.lastX = event.clientX;
    event.preventDefault();
    event.stopPropagation();
  };

  private readonly onMouseUp = () => {
    this.stopDragging();
    if (Math.abs(this.speed) > minCoastingSpeed) this.coast();
  };

  private stopDragging() {
    clearInterval(this.sampler);
    window.removeEventListener('mousemove', this.onMouseMove);
    window.removeEventListener('mouseup', this.onMouseUp);
  }

  private coast() {
    const amplitude = 0.6 * this.speed;
    const target = this.scrollEl.scrollLeft + amplitude;
    const releasedAt = performance.now();
    const step = () => {
      const elapsedMs = performance.now() - releasedAt;
      const rest = amplitude * Math.exp(-elapsedMs / decayMs);
      this.scrollEl.scrollLeft = target - rest;
      if (Math.abs(rest) > 0.5 && elapsedMs < longestCoastMs) this.frame = requestAnimationFrame(step);
    };
    this.frame = requestAnimationFrame(step);
  }
}
