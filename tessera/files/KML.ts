import { FeatureGroup } from '../overlays/FeatureGroup';
import { KMLIcon } from './KMLIcon';
import { readCoordinates, readKML } from './readKML';
import { assertWellFormed, findElements } from './readXML';
import type { LatLng } from '../geometry/LatLng';

/**
 * Shows a parsed KML document. Fires `addlayer` before each of its top layers is added and `loaded` after them.
 * Fails with a message for the file's owner when the document is damaged.
 */
export class KML extends FeatureGroup {
  _kml?: Document;
  /** Every position of the document. */
  latLngs: LatLng[] = [];

  /** Folder of the standard marker's pictures, for icons made from now on. */
  static set defaultImagePath(path: string) {
    KMLIcon.defaultOptions.imagePath = path;
  }

  constructor(xml?: Document | null, options?: object | null) {
    super(null, options);
    if (!xml) return;
    assertWellFormed(xml, 'KML');
    this._kml = xml;
    const layers = readKML(xml);
    for (const layer of layers) {
      this.fire('addlayer', { layer });
      this.addLayer(layer);
    }
    this.latLngs = findElements(xml, 'coordinates').flatMap(readCoordinates);
    if (layers.length) this.fire('loaded');
  }
}
