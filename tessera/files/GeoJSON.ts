/*
 * Turns GeoJSON objects into map layers whose look can be restored. Data is split into single
 * objects; each one that passes the filter becomes a layer, gets its style and is handed to
 * onEachFeature before it joins the group. The options a layer was made with stay on it as
 * defaultOptions, from which resetStyle starts. A style given to setStyle is not stored in the
 * group's options, so resetStyle can undo it.
 */
import { FeatureGroup } from '../overlays/FeatureGroup';
import { featureToLayer, type ReadingOptions } from './readGeoJSON';
import { wrapAsFeature } from './writeGeoJSON';
import type { FacadeLayer } from '../base/FacadeLayer';
import type { PathOptions } from '../vectors/Path';
import type { Feature, GeoJSON as GeoJSONObject } from 'geojson';

type Style = Partial<PathOptions>;
type StyleForm = Style | ((feature?: Feature) => Style);

/** Every option that is not named here goes to the lines and areas made from the data. */
export interface GeoJSONOptions extends ReadingOptions {
  filter?: (object: GeoJSONObject) => boolean;
  style?: StyleForm;
  onEachFeature?: (object: GeoJSONObject, layer: FacadeLayer) => void;
}

interface FeatureLayer extends FacadeLayer {
  feature?: GeoJSONObject;
  /** What `resetStyle` goes back to. */
  defaultOptions?: object;
  setStyle?(style: Style): unknown;
}

/** Shows GeoJSON data as markers, lines and areas. */
export class GeoJSON extends FeatureGroup {
  declare options: FacadeLayer['options'] & GeoJSONOptions;

  constructor(data?: GeoJSONObject | readonly GeoJSONObject[] | null, options?: GeoJSONOptions | null) {
    super(null, options);
    if (data) this.addData(data);
  }

  addData(data: GeoJSONObject | readonly GeoJSONObject[]): this {
    // An array has no features key and passes through unchanged; a single feature or bare geometry
    // ends in the else branch.
    const objects = 'features' in data ? data.features : data;
    if (Array.isArray(objects)) {
      for (const object of objects as GeoJSONObject[]) this._addFeatureOrGeometry(object);
    } else {
      this._addFeatureOrGeometry(objects as GeoJSONObject);
    }
    return this;
  }

  /** Gives a member, or all of them, back the look that it was made with. */
  resetStyle(layer?: FeatureLayer): this {
    if (!layer) return this.eachLayer((member) => this.resetStyle(member));
    // A copy, so that later writes to the layer's options do not reach the stored defaults.
    layer.options = { ...layer.defaultOptions } as FacadeLayer['options'];
    this.applyStyle(layer, this.options.style);
    return this;
  }

  override setStyle(style: StyleForm): this {
    return this.eachLayer((layer) => this.applyStyle(layer, style));
  }

  _addFeatureOrGeometry(object: GeoJSONObject): void {
    const { filter, onEachFeature } = this.options;
    if (filter && !filter(object)) return;
    const layer: FeatureLayer | null = featureToLayer(object, this.options as ReadingOptions);
    if (!layer) return;
    layer.feature = wrapAsFeature(object);
    // Must precede resetStyle, which would otherwise start from an empty object and lose the
    // options the layer was made with.
    layer.defaultOptions = layer.options;
    this.resetStyle(layer);
    // Runs after styling, so changes made by the callback win over the style option.
    onEachFeature?.(object, layer);
    this.addLayer(layer);
  }

  private applyStyle(layer: FeatureLayer, style?: StyleForm): void {
    if (!layer.setStyle) return;
    layer.setStyle((typeof style === 'function' ? style(layer.feature as Feature) : style) ?? {});
  }
}
