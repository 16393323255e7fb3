import { map, rootScope, type LatLon } from '@kovraCore';
import { Marker } from '@tessera';

let shown: Marker | undefined;

const createMarker = ({ lat, lon }: LatLon, icon = map.markers.pulsatingWebcamIcon) =>
  new Marker([lat, lon], { icon, zIndexOffset: 1000, interactive: false }).addTo(map.map);

const removeMarker = (marker: Marker) => void (map.map.hasLayer(marker) && marker.remove());

/** Marks the webcam that the user looks at, in place of the one before. Yields what removes this very marker. */
export function showWebcamMarker(place: LatLon): () => void {
  if (shown) removeMarker(shown);
  const marker = (shown = createMarker(place));
  return () => removeMarker(marker);
}

/** A still marker beside the one that pulsates. */
export function showOtherWebcamMarker(place: LatLon): () => void {
  const marker = createMarker(place, map.markers.webcamIcon);
  return () => removeMarker(marker);
}

/** An attachment for a card: on desktops its webcam is marked while the mouse is over it. */
export const markWhileHovered =
  (place: LatLon, show = showWebcamMarker) =>
  (card: HTMLElement) => {
    if (rootScope.isMobileOrTablet) return;
    const listeners = new AbortController();
    let remove: (() => void) | undefined;
    card.addEventListener('mouseenter', () => (remove = show(place)), listeners);
    card.addEventListener('mouseleave', () => remove?.(), listeners);
    return () => {
      listeners.abort();
      remove?.();
    };
  };
