/*
 * Asks for the partner link of a tapped spot and returns it with a text to show. No spot, an
 * unusable link and a failed request all end in null, so callers need no error handling.
 */
import { askPatiently, errors, fetch, http } from '@kovraCore';
import type { DetailParams } from '../DetailParams';

export interface PoiSpot {
  spotId: string;
  partnerLink: string;
  partnerLinkText: string;
}

/** The partner's page about the spot that was tapped; null without one. */
export async function loadPoiSpot(
  { pgSpotId, surfSpotId }: DetailParams,
  signal: AbortSignal,
): Promise<PoiSpot | null> {
  const id = pgSpotId ?? surfSpotId;
  if (!id) return null;
  // Follows the same precedence as the id: a pgspot wins over a surf spot.
  const type = pgSpotId ? 'pgspots' : 'surfspots';
  try {
    const address = fetch.getObservationPoiUrl(type, encodeURIComponent(id));
    const ask = () => http.get<{ partnerLink?: string; partnerLinkText?: string }>(address);
    const { data } = await askPatiently(ask, signal);
    const link = data.partnerLink ?? '';
    // The address is somebody else's: only a page may open.
    if (!/^https?:\/\//i.test(link)) return null;
    const host = link.replace(/^.*(?:www\.|\/\/)/, '').replace(/\/.*$/, '');
    return { spotId: id, partnerLink: link, partnerLinkText: data.partnerLinkText || host };
  } catch (error) {
    // An aborted request is expected and not logged, but still gives null.
    if (!signal.aborted)
      errors.logError('detail', `Failed to load poi spot data for id ${id} and type ${type}`, error);
    return null;
  }
}
