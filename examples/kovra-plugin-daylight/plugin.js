/*
 * Shows how long today's daylight lasts at the latitude of the map's centre. The plugin class
 * mounts a Preact component that keeps this latitude as state and reads it again after each map
 * move. Every render turns it into hours and minutes through getDayHours.
 */
import { map } from '@kovraCore';
import { h, render } from 'preact';
import { useEffect, useState } from 'preact/hooks';

export const __pluginConfig = {
  name: 'kovra-plugin-daylight',
  version: '1.0.0',
  title: 'Daylight',
  icon: '🌅',
  mobileUI: 'small',
  desktopUI: 'rhpane',
  desktopWidth: 320,
  routerPath: '/daylight',
  addToContextmenu: true,
};

const radians = Math.PI / 180;
const dayMs = 86_400_000;

/** Hours between sunrise and sunset, to a few minutes. */
function getDayHours(lat, date) {
  // Day 0 of January is 31 December, so 1 January at 00:00 UTC counts as 1.
  const dayOfYear = (date - Date.UTC(date.getUTCFullYear(), 0, 0)) / dayMs;
  // Lowest about ten days before the new year: day 355.25 gives cos(2π) = 1 and so -23.44 degrees.
  const declination = -23.44 * Math.cos(((2 * Math.PI) / 365.25) * (dayOfYear + 10));
  const sunriseAltitude = -0.83;
  const cosine =
    (Math.sin(sunriseAltitude * radians) - Math.sin(lat * radians) * Math.sin(declination * radians)) /
    (Math.cos(lat * radians) * Math.cos(declination * radians));
  // In polar day or night the cosine leaves -1 to 1 and acos would give NaN; clamped, it yields 24
  // or 0 hours. A cosine of 0 gives 180 degrees, at 15 an hour 12 hours.
  return (2 * Math.acos(Math.max(-1, Math.min(1, cosine)))) / radians / 15;
}

function Daylight() {
  const [lat, setLat] = useState(map.map.getCenter().lat);
  useEffect(() => {
    const follow = () => setLat(map.map.getCenter().lat);
    map.map.on('moveend', follow);
    return () => map.map.off('moveend', follow);
  }, []);

  // Rounding before the split keeps the minutes below 60.
  const minutes = Math.round(getDayHours(lat, new Date()) * 60);
  const text = `${Math.floor(minutes / 60)} h ${minutes % 60} min`;
  return h('section', { style: 'padding: 16px' }, [
    h('h2', { style: 'font-size: 1rem' }, 'Daylight today'),
    h('p', { style: 'font-size: 1.6rem' }, text),
  ]);
}

export default class DaylightPlugin {
  constructor({ target, anchor }) {
    this.root = document.createElement('div');
    this.root.className = 'plugin__content';
    target.insertBefore(this.root, anchor ?? null);
    render(h(Daylight), this.root);
  }

  $destroy() {
    // Unmounting runs the effect's cleanup, which drops the moveend listener.
    render(null, this.root);
    this.root.remove();
  }
}
