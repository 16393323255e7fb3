import { condenseXML } from './condenseXML';
import { parsePackedGeoJSON } from './packGeoJSON';

/** Shorter texts are read before a worker has started. */
export const minLongLength = 200_000;

/** What a worker does with the text of a long file, and the page itself where there is none. */
export const longFileReaders = { xml: condenseXML, geojson: parsePackedGeoJSON };

export interface LongFileOrder {
  kind: keyof typeof longFileReaders;
  text: string;
}
