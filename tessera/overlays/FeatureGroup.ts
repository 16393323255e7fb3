/*
 * Lets several layers act as one: events of the members reach the group, and style, stacking and
 * bounds are handed to or gathered from them. Being a member and having the group as event parent
 * go together, so both overrides change the two at once and leave storage and map to `LayerGroup`.
 */
import { LatLngBounds } from '../geometry/LatLngBounds';
import { LayerGroup } from './LayerGroup';
import type { FacadeLayer } from '../base/FacadeLayer';
import type { LatLng } from '../geometry/LatLng';
import type { PathOptions } from '../vectors/Path';

interface PlacedLayer extends FacadeLayer {
  getBounds?(): LatLngBounds;
  getLatLng?(): LatLng;
}

/** A group that passes on the events of its members and is styled and measured as one. */
export class FeatureGroup extends LayerGroup {
  override addLayer(layer: FacadeLayer): this {
    // A second adding would fire `layeradd` again for a member already known.
    if (this.hasLayer(layer)) return this;
    layer.addEventParent(this);
    super.addLayer(layer);
    return this.fire('layeradd', { layer });
  }

  override removeLayer(layerOrId: FacadeLayer | number): this {
    // An id is resolved first, as the event parent is taken off the layer itself.
    const layer = typeof layerOrId === 'number' ? this.getLayer(layerOrId) : layerOrId;
    if (!layer || !this.hasLayer(layer)) return this;
    layer.removeEventParent(this);
    super.removeLayer(layer);
    return this.fire('layerremove', { layer });
  }

  setStyle(style: Partial<PathOptions>): this {
    return this.invoke('setStyle', style);
  }

  bringToFront(): this {
    return this.invoke('bringToFront');
  }

  bringToBack(): this {
    return this.invoke('bringToBack');
  }

  /** Empty (not valid) when no member has a place. */
  getBounds(): LatLngBounds {
    const bounds = new LatLngBounds();
    this.eachLayer((layer: PlacedLayer) => {
      const place = layer.getBounds?.() ?? layer.getLatLng?.();
      if (place) bounds.extend(place);
    });
    return bounds;
  }
}
