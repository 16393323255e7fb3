import { DivIcon, Icon, KML, LatLngGraticule, Marker } from '@tessera';
import { servers } from '../../foundation/network/servers';
import { store } from '../../foundation/settings/store';
import { map } from './mapInstance';

const pulse = '<div class="icon-pulsating"></div>';
const repeatedPulse = '<div class="icon-pulsating repeat"></div>';

function createIcon(className: string, html: string | false, size = 10): DivIcon {
  return new DivIcon({ className, html, iconSize: [size, size], iconAnchor: [size / 2, size / 2] });
}

/** Icons that several screens put on the map. */
export const markers = {
  icon: createIcon('icon-dot', pulse),
  pulsatingIcon: createIcon('icon-dot', repeatedPulse),
  webcamIcon: createIcon('iconfont icon-webcam', false),
  pulsatingWebcamIcon: createIcon('iconfont icon-webcam', repeatedPulse),
  myLocationIcon: createIcon(
    'icon-my-position',
    '<img src="/img/maps/actual-pos-no-heading.png" alt="">',
    16,
  ),
};

let graticule: LatLngGraticule | null = null;

function showGraticule(isShown: boolean): void {
  if (isShown) {
    graticule ??= new LatLngGraticule({ color: '#444' }).addTo(map);
  } else {
    graticule?.remove();
    graticule = null;
  }
}

/** Must run before markers without an icon of their own are made. */
export function setMarkerPictures(): void {
  const folder = `${servers.webSite}/img/maps/`;
  Icon.defaultOptions.imagePath = folder;
  Marker.defaultOptions.icon = new Icon.Default();
  KML.defaultImagePath = folder;
}

/** Shows the graticule over the map while the user wants it. */
export function initGraticule(): void {
  showGraticule(store.get('graticule'));
  store.on('graticule', showGraticule);
}
