/*
 * Creates the layers that stand on the globe, draws them one after another in a frame and releases
 * them in the end. The isolines and the favourites draw from one icon atlas, which belongs to this
 * class and not to them.
 */
import type { LatLon } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { getPromoControls } from '../engine/switches';
import { GlobeIsolinesRenderer } from '../isolines/GlobeIsolinesRenderer';
import { StormLayer } from '../storms/StormLayer';
import { GlobeFavsLayer } from './GlobeFavsLayer';
import { GlobePicker } from './GlobePicker.svelte';
import { HereMark } from './HereMark';
import type { Readout } from './PickerReadout';
import { PoiIconAtlas } from './PoiIconAtlas';

/** The last pass of a frame: all that stands on the globe. */
export class MarkerPane {
  readonly storms: StormLayer;
  readonly favourites: GlobeFavsLayer;
  readonly hereMark: HereMark;
  readonly picker: GlobePicker;
  private readonly atlas: PoiIconAtlas;
  private readonly isolines: GlobeIsolinesRenderer;

  constructor(
    private readonly renderer: GlobeRenderer,
    container: HTMLElement,
    read: (place: LatLon) => Readout | null,
  ) {
    this.atlas = new PoiIconAtlas(renderer);
    this.isolines = new GlobeIsolinesRenderer(renderer, this.atlas);
    this.storms = new StormLayer(renderer);
    this.favourites = new GlobeFavsLayer(renderer, this.atlas);
    this.hereMark = new HereMark(renderer);
    this.picker = new GlobePicker(renderer, container, read);
  }

  renderFrame(): void {
    const { isolines, storms, favourites, hereMark, picker } = this;
    // The picker's bubble is a mounted component and not part of the drawn picture, so skipping
    // its `render` would leave it standing; it has to be hidden.
    if (!getPromoControls().showMarkers) return picker.hide();
    // The order of the names is the order of drawing, from the isolines up to the picker.
    for (const [name, layer] of Object.entries({ isolines, storms, favourites, hereMark, picker })) {
      this.renderer.guard(name, () => layer.render());
    }
  }

  release(): void {
    // The atlas goes last, after the two layers that draw with it. `hereMark` has no `release`.
    for (const part of [this.picker, this.favourites, this.storms, this.isolines, this.atlas]) part.release();
  }
}
