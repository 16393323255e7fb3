/*
 * Lists the hours of the next five days that suit sailing at a chosen place. Opening the plugin
 * and tapping the map both lead to show, which moves the marker, sets the URL and waits for the
 * place's name and forecast. describeHours fetches the forecast, findStretches picks the fair
 * columns, and write puts the lines on the page. The field place holds the latest choice and
 * decides whether an answer may still be written.
 */
import {
  fetch as forecasts,
  format,
  location as address,
  map,
  metrics,
  plugins,
  reverseName,
  singleclick,
  trans,
} from '@kovraCore';
import { marker } from '@tessera';

const name = 'kovra-plugin-sailing';

export const __pluginConfig = {
  name,
  version: '1.0.0',
  title: 'Sailing hours',
  icon: '⛵',
  mobileUI: 'small',
  desktopUI: 'rhpane',
  desktopWidth: 320,
  routerPath: '/sailing/:lat?/:lon?',
  listenToSingleclick: true,
  addToContextmenu: true,
};

/** What is not known is not fair. */
const isBetween = (value, least, most) => value != null && value >= least && value <= most;

/** The first and last column of each day's stretches of daylight with enough wind, and neither too much of it nor of the sea. */
function findStretches({ ts, hour, wind, windGust, waves, isDay }) {
  const stretches = [];
  ts.forEach((time, i) => {
    // Only columns still to come count, and a missing wave value fails isBetween, so its column is
    // not fair.
    const isFair =
      time > Date.now() &&
      isDay[i] === 1 &&
      isBetween(wind[i], 3, 10) &&
      isBetween(windGust[i], 0, 14) &&
      isBetween(waves?.[i], 0, 1.5);
    if (!isFair) return;
    // A stretch grows only from the column just before and while the hour rises, so the step from
    // 23 to 0 starts a new one.
    if (stretches.at(-1)?.last === i - 1 && hour[i] > hour[i - 1]) stretches.at(-1).last = i;
    else stretches.push({ first: i, last: i });
  });
  // A lone column spans no time and is dropped.
  return stretches.filter(({ first, last }) => last > first);
}

async function describeHours(place) {
  // The fallback text below names five days too, so change both together.
  const wish = { ...place, step: 1, days: 5 };
  const { data: forecast } = await forecasts.getPointForecastData('ecmwfWaves', wish);
  const { celestial, data, summary } = forecast;
  if (celestial.atSea === 1) return ['There is no open water here.'];
  const writeHour = format.getHoursFunction();
  const lines = findStretches(data).map(({ first, last }) => {
    // Takes the last day that begins at or before the stretch: with indexes 0, 14 and 38, column
    // 20 belongs to 14. This needs the summary in rising order.
    const { weekday, day } = summary.findLast(({ index }) => index <= first);
    const hours = [first, last].map((i) => writeHour(data.hour[i])).join(' – ');
    // slice leaves out its end, hence last + 1.
    const strongest = Math.max(...data.wind.slice(first, last + 1));
    return `${trans.t[`${weekday}2`]} ${day}: ${hours}, up to ${metrics.wind.convertValue(strongest, ' ')}`;
  });
  return lines.length ? lines : ['Not within the next five days.'];
}

function createElement(tag, style, text = '') {
  const element = document.createElement(tag);
  element.style.cssText = style;
  // Names and lines go in as plain text, so markup in them is not parsed.
  element.textContent = text;
  return element;
}

export default class SailingPlugin {
  constructor({ target, anchor }) {
    this.root = createElement('section', 'padding: 16px');
    this.root.className = 'plugin__content';
    target.insertBefore(this.root, anchor ?? null);
    // The position is a placeholder; show sets the real one before adding the marker to the map.
    this.marker = marker([0, 0], { icon: map.markers.pulsatingIcon, interactive: false });
    this.listener = singleclick.singleclick.on(name, (click) => this.show(click));
  }

  onopen(params) {
    const centre = map.map.getCenter();
    // The map's centre fills in for missing parameters, and its lng becomes lon here.
    const place = { lat: Number(params?.lat ?? centre.lat), lon: Number(params?.lon ?? centre.lng) };
    const isInSight = map.map.getBounds().contains([place.lat, place.lon]);
    // claimMap runs even if the place is in sight; the map moves only if it returns true and the
    // place is out of view.
    if (plugins[name].claimMap() && !isInSight) map.centerMap(place);
    void this.show(place);
  }

  getReturnParams() {
    return this.place;
  }

  async show({ lat, lon }) {
    // A new object for each call, so even two taps on one spot differ when compared below.
    const place = { lat, lon };
    this.place = place;
    this.marker.setLatLng([lat, lon]).addTo(map.map);
    address.setUrl(name, place);
    this.write('…');
    const [{ name: title }, lines] = await Promise.all([
      reverseName.get(place),
      describeHours(place).catch(() => ['The forecast did not come. Tap the map to try again.']),
    ]);
    // Another place may have been tapped meanwhile, or the plugin closed.
    if (this.place === place) this.write(title, lines);
  }

  write(title, lines = []) {
    this.root.replaceChildren(
      createElement('h2', 'margin-bottom: 8px; font-size: 1rem', title),
      ...lines.map((line) => createElement('p', 'margin-bottom: 4px', line)),
    );
  }

  $destroy() {
    this.place = undefined;
    singleclick.singleclick.off(this.listener);
    this.marker.remove();
    this.root.remove();
  }
}
