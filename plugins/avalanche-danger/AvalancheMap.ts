import { cityLabels, errors } from '@kovraCore';
import { SVGRenderer, type TesseraMap } from '@tessera';
import type { AvalancheMicroRegion, AvalancheOverview } from '../shared/hazards/avalanche-utils/index';
import { AvalancheRegionLayer } from './AvalancheRegionLayer';

const ratedRegion = '.tessera-interactive:is(.avalanche-region, .avalanche-high-part)';

/** All regions on the map. Those of the list are made once and only recoloured. */
export class AvalancheMap {
  /** Draws well beyond the view, so that a pan finds the regions there. */
  private readonly renderer = new SVGRenderer({ padding: 0.4 });
  private regionLayers: AvalancheRegionLayer[] = [];
  /** Regions whose outlines came with the overview. */
  private extraLayers: AvalancheRegionLayer[] = [];
  private overview: AvalancheOverview = {};
  private date?: string;

  constructor(private readonly map: TesseraMap) {
    this.renderer.addTo(map);
    this.renderer._container?.classList.add('avalanche-regions');
    cityLabels.cityLabels.on('labelsArranged', this.sharePresses);
  }

  setRegions(regions: AvalancheMicroRegion[]): void {
    this.regionLayers = this.replace(this.regionLayers, regions);
    this.paint();
  }

  /** The dangers of a local date such as 2026-01-31. */
  setOverview(overview: AvalancheOverview, date?: string): void {
    this.overview = overview;
    this.date = date;
    const regions = Object.entries(overview).flatMap(([id, entry]) =>
      entry?.geojson ? { id, geojson: entry.geojson } : [],
    );
    this.extraLayers = this.replace(this.extraLayers, regions);
    this.paint();
    this.setOutdated(false);
  }

  /** Pales the colours while they are those of another day than the chosen one. */
  setOutdated(isOutdated: boolean): void {
    const style = this.renderer._container?.style;
    if (!style) return;
    style.transition = isOutdated ? 'opacity var(--medium) var(--medium)' : '';
    style.opacity = isOutdated ? '0.25' : '';
  }

  remove(): void {
    this.replace([...this.regionLayers, ...this.extraLayers], []);
    this.renderer.remove();
    cityLabels.cityLabels.off('labelsArranged', this.sharePresses);
    this.sharePresses();
  }

  /** Names lie over the regions, but who presses one in a rated region wants the bulletin. */
  private readonly sharePresses = (): void => {
    const names = cityLabels.cityLabels.toArray().map(({ el }) => el);
    const inRegions = new Set(
      names.filter((name) => !name.matches('.covered') && this.isInRatedRegion(name)),
    );
    for (const name of names) name.style.pointerEvents = inRegions.has(name) ? 'none' : '';
  };

  private isInRatedRegion(name: HTMLElement): boolean {
    const { left, top, width, height } = name.getBoundingClientRect();
    const stack = document.elementsFromPoint(left + width / 2, top + height / 2);
    return stack.some((element) => element.matches(ratedRegion));
  }

  private replace(layers: AvalancheRegionLayer[], regions: AvalancheMicroRegion[]): AvalancheRegionLayer[] {
    for (const layer of layers) layer.remove();
    return regions.flatMap((region) => {
      try {
        return new AvalancheRegionLayer(region, this.map, this.renderer);
      } catch (error) {
        errors.logError('avalanche-danger', `The outline of region ${region.id} can't be drawn`, error);
        return [];
      }
    });
  }

  private paint() {
    for (const layer of [...this.regionLayers, ...this.extraLayers]) {
      layer.setAvalancheRisk(this.overview[layer.region.id], this.date);
    }
    this.sharePresses();
  }
}
