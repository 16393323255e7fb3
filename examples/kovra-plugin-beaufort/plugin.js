/*
 * Lists the Beaufort forces, each with its number, its wind colour and the speed it starts at. The
 * constructor builds the rows through createRow and builds them anew whenever the wind metric
 * changes. $destroy ends that subscription and takes the element off the page.
 */
import { colors, metrics, store } from '@kovraCore';

export const __pluginConfig = {
  name: 'kovra-plugin-beaufort',
  version: '1.0.0',
  title: 'Beaufort scale',
  icon: '⛵',
  mobileUI: 'fullscreen',
  desktopUI: 'rhpane',
  desktopWidth: 340,
  routerPath: '/beaufort',
};

/** Each force with the speed, in m/s, at which it begins. */
const forces = [
  ['Calm', 0],
  ['Light air', 0.3],
  ['Light breeze', 1.6],
  ['Gentle breeze', 3.4],
  ['Moderate breeze', 5.5],
  ['Fresh breeze', 8],
  ['Strong breeze', 10.8],
  ['Near gale', 13.9],
  ['Gale', 17.2],
  ['Strong gale', 20.8],
  ['Storm', 24.5],
  ['Violent storm', 28.5],
  ['Hurricane force', 32.7],
];

function createElement(tag, style, ...children) {
  const element = document.createElement(tag);
  element.style.cssText = style;
  element.append(...children);
  return element;
}

/**
 * Called by map, so force is the index in forces: 'Gale' stands at index 8 and its disc shows 8.
 */
function createRow([name, speed], force) {
  const colour = `rgb(${colors.wind.RGBA(speed).slice(0, 3).join()})`;
  const disc = `width: 32px; border-radius: 50%; background: ${colour}; line-height: 32px; text-align: center`;
  return createElement(
    'li',
    'display: flex; align-items: center; gap: 12px; padding: 6px 0',
    createElement('b', disc, force),
    createElement('span', 'flex: 1', name),
    createElement('span', 'color: var(--text-muted)', `from ${metrics.wind.convertValue(speed, ' ')}`),
  );
}

export default class BeaufortPlugin {
  constructor({ target, anchor }) {
    const list = createElement('ul', '');
    const fill = () => list.replaceChildren(...forces.map(createRow));
    fill();
    // Rows hold speeds already written out in a unit, so a change of unit means replacing them;
    // $destroy needs the value kept here to unsubscribe.
    this.listener = store.on('metric_wind', fill);
    this.root = createElement(
      'section',
      'padding: 24px 16px',
      createElement('h2', 'margin-bottom: 12px', 'Beaufort scale'),
      list,
    );
    this.root.className = 'plugin__content';
    // Without an anchor, null makes insertBefore append.
    target.insertBefore(this.root, anchor ?? null);
  }

  $destroy() {
    store.off(this.listener);
    this.root.remove();
  }
}
