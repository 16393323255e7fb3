/*
 * Writes the grid locator of the map's centre and keeps it current while the map moves. The
 * constructor hooks follow to the move event, and findLocator does the sum. $destroy unhooks it.
 */
import { map } from '@kovraCore';

export const __pluginConfig = {
  name: 'kovra-plugin-locator',
  version: '1.0.0',
  title: 'Grid locator',
  icon: '📻',
  mobileUI: 'small',
  desktopUI: 'embedded',
  routerPath: '/locator',
};

/** The Earth is cut into fields, these into squares, and these once more. */
const alphabets = ['ABCDEFGHIJKLMNOPQR', '0123456789', 'abcdefghijklmnopqrstuvwx'];

function findLocator({ lat, lng }) {
  const fraction = (value) => value - Math.floor(value);
  // Longitude wraps round, so 190 counts as -170.
  let shares = [fraction((lng + 180) / 360), (lat + 90) / 180];
  let locator = '';
  // Each pass adds a longitude and a latitude character, then carries the remainders on: 0, 0
  // gives shares of 0.5, so J and J, then 00 and aa: JJ00aa.
  for (const alphabet of alphabets) {
    locator += shares.map((share) => alphabet[Math.floor(share * alphabet.length)]).join('');
    shares = shares.map((share) => fraction(share * alphabet.length));
  }
  return locator;
}

export default class LocatorPlugin {
  constructor({ target, anchor }) {
    this.root = document.createElement('section');
    this.root.style.padding = '16px';
    this.root.innerHTML =
      '<h2 style="font-size: 1rem">Grid locator</h2><output style="font-size: 1.6rem"></output>';
    // Kept as a field because off must get the same function as on.
    this.follow = () => (this.root.lastChild.value = findLocator(map.map.getCenter()));
    this.follow();
    map.map.on('move', this.follow);
    target.insertBefore(this.root, anchor ?? null);
  }

  $destroy() {
    map.map.off('move', this.follow);
    this.root.remove();
  }
}
