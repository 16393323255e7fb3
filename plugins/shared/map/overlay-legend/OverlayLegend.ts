import { onLegendChange, overlays, rootScope, store } from '@kovraCore';

/** Keeps the legend of the current overlay painted into an element, until destroyed. */
export class OverlayLegend {
  private readonly stops: (() => void)[];

  constructor(private readonly el: HTMLElement) {
    const levelListener = store.on('level', this.render, this);
    this.stops = [onLegendChange(() => this.render()), () => store.off(levelListener)];
    this.render();
  }

  render(): void {
    const overlay = overlays[store.get('overlay')];
    const level = store.get('level');
    overlay?.paintLegend(this.el);
    if (overlay?.hasMoreLevels && level !== 'surface') this.nameAltitude(rootScope.levelsData[level][0]);
  }

  destroy(): void {
    this.stops.forEach((stop) => stop());
  }

  /** The names of the towns tell of the ground, so the colours say where they differ. */
  private nameAltitude(altitude: string): void {
    const [unit, ...labels] = this.el.children as Iterable<HTMLElement>;
    if (!unit) return;
    const evenShare = unit.style.width;
    unit.textContent += `, ${altitude.replace(/\d+/, '$&\u00a0')}`;
    unit.style.cssText = 'flex: none; padding: 0 6px; font-size: min(1em, 12px)';
    const unitWidth = `max(${unit.offsetWidth}px, ${evenShare})`;
    unit.style.width = unitWidth;
    for (const label of labels) label.style.cssText = 'flex: 1 1 0; min-width: 0';
    // The colours stay behind their labels: the bar gets as much shorter as the unit has grown.
    const share = (labels.length + 1) / labels.length;
    const { style } = this.el;
    style.backgroundSize = `calc((100% - ${unitWidth}) * ${share}) 100%`;
    style.backgroundPosition = 'right';
    style.backgroundRepeat = 'no-repeat';
    style.backgroundColor = /rgba?\(.*?\)|#\w+/.exec(style.backgroundImage)?.[0] ?? '';
  }
}
