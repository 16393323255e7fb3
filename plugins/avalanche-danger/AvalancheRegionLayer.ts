/*
 * Draws one region as a whole outline and, where the data has one, a second shape for its high
 * part. `setAvalancheRisk` colours both and keeps the danger and date, which a press later sends
 * along with the request to open the bulletin. Hovering changes only weight and opacity, so it
 * never disturbs the colours.
 */
import { broadcast } from '@kovraCore';
import { GeoJSON, Path, type SVGRenderer, type TesseraMap } from '@tessera';
import {
  avalancheDangerColors,
  type AvalancheMicroRegion,
  type AvalancheRisk,
} from '../shared/hazards/avalanche-utils/index';

/**
 * Also stands in when a region has no entry in the overview; its 0 is what turns the pointer off.
 */
const unrated: AvalancheRisk = { low: 0, high: 0 };

/** One region in the colours of its danger. A rated one answers the pointer; an unrated one lets it through. */
export class AvalancheRegionLayer {
  private readonly whole: GeoJSON;
  private readonly highPart?: GeoJSON;
  private risk = unrated;
  private date?: string;

  /** Throws for an outline that can't be drawn. */
  constructor(
    readonly region: AvalancheMicroRegion,
    private readonly map: TesseraMap,
    renderer: SVGRenderer,
  ) {
    // Shapes start without answering the pointer, though their handlers are set;
    // `setAvalancheRisk` switches them by class.
    const draw = (geojson: AvalancheMicroRegion['geojson'], className: string) =>
      new GeoJSON(geojson, { renderer, className, interactive: false, bubblingMouseEvents: false }).on({
        mouseover: () => this.highlight(true),
        mouseout: () => this.highlight(false),
        mousedown: () => this.openBulletin(),
      });
    this.whole = draw(region.geojson, 'avalanche-region');
    try {
      this.highPart = region.highElevation && draw(region.highElevation.geojson, 'avalanche-high-part');
    } catch {
      // The whole region then shows the greater danger.
    }
    this.whole.addTo(map);
  }

  /** The danger of a local date such as 2026-01-31. */
  setAvalancheRisk({ low, high, threshold }: AvalancheRisk = unrated, date?: string): void {
    this.risk = { low, high, threshold };
    this.date = date;
    const { whole, highPart } = this;
    // With low 2 and high 4, a region with a high part is filled as 2, its high part as 4, and the
    // border shows 4. Without a high part everything shows 4.
    const top = Math.max(low, high);
    whole.setStyle({
      color: avalancheDangerColors[top],
      fillColor: avalancheDangerColors[highPart ? low : top],
    });
    highPart?.setStyle({ stroke: false, fillColor: avalancheDangerColors[high] });
    // Equal dangers need no second shape, and its translucent fill over the first would look
    // darker than the danger's colour.
    if (highPart) this.map[low === high ? 'removeLayer' : 'addLayer'](highPart);
    // The styles above set neither weight nor opacity. This gives them their resting values and
    // ends an earlier hover.
    this.highlight(false);
    // Comes after the high part is added, since a shape may have no path element before that.
    for (const shape of [...whole.getLayers(), ...(highPart?.getLayers() ?? [])]) {
      if (shape instanceof Path) shape._path?.classList.toggle('tessera-interactive', top > 0);
    }
  }

  remove(): void {
    this.map.removeLayer(this.whole);
    if (this.highPart) this.map.removeLayer(this.highPart);
  }

  private highlight(isHovered: boolean) {
    const fillOpacity = isHovered ? 0.9 : 0.6;
    this.whole.setStyle({ weight: isHovered ? 4 : 1, fillOpacity });
    this.highPart?.setStyle({ fillOpacity });
  }

  private openBulletin() {
    const { risk, date } = this;
    const { id: regionId, geojson } = this.region;
    const params = { regionId, geojson, avalancheRisk: risk, avalancheDate: date };
    broadcast.emit('rqstOpen', 'avalanche-danger-detail', params);
  }
}
