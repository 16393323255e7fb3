import { map, type LatLon } from '@kovraCore';
import { DivIcon, Marker } from '@tessera';

/** Keeps a bell at the alert's place on the main map, for as long as the component that is being created lives. */
export function followAlertMarker(
  read: () => LatLon & { isDraggable: boolean },
  onMove: (position: LatLon) => void,
): void {
  const icon = new DivIcon({ className: 'alert-marker', iconSize: [10, 10], iconAnchor: [5, 5] });

  $effect(() => {
    const { lat, lon, isDraggable } = read();
    const marker = new Marker([lat, lon], { icon, draggable: isDraggable, keyboard: false }).addTo(map.map);
    marker.on('dragend', () => {
      const { lat, lng } = marker.getLatLng().wrap();
      onMove({ lat, lon: lng });
    });
    return () => void marker.remove();
  });
}
