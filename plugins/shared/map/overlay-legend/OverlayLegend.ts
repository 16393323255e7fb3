import { broadcast, overlays, store } from '@kovraCore';

/** Keeps the legend of the current overlay painted into an element, until destroyed. */
export class OverlayLegend {
  private readonly stops: (() => void)[];

  constructor(private readonly el: HTMLElement) {
    const storeListeners = [store.on('overlay', this.render, this), store.on('usedLang', this.render, this)];
    const metricListener = broadcast.on('metricChanged', this.render, this);
    this.stops = [
      () => storeListeners.forEach((listener) => store.off(listener)),
      () => broadcast.off(metricListener),
    ];
    this.render();
  }

  render(): void {
    overlays[store.get('overlay')]?.paintLegend(this.el);
  }

  destroy(): void {
    this.stops.forEach((stop) => stop());
  }
}
