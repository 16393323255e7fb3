/*
 * Composes the screens shown on watches, a bike computer and phones as Paint values, without
 * drawing anything itself. Small helpers turn one weather slot into a column or a figure, and the
 * exported screens place these with `at`, `row` and `group` around their own centre, so negative y
 * lies above the middle. Nothing is remembered between calls: what changes in a film comes in as a
 * slot list, a second or a frame number. Only the phone screens wrap themselves in a device; the
 * watch and bike screens leave that to the caller.
 */
import { amber, at, blue, box, disc, group, muted, picture, row, text, white, type Paint } from './paint.ts';
import { phone, type PhoneSystem } from './devices.ts';
import { days, hours, radarFrames, town, type Slot } from './sampleWeather.ts';

/**
 * Read once at load, so `watchNow` and `smallWidget` are fixed pictures of the first hour. The
 * list must hold at least one slot.
 */
const now = hours[0]!;
const line = (width: number) => box(width, 2, 0, '#39414f');
const upright = (height: number) => box(2, height, 0, '#39414f');

/** Time, sky, temperature and wind, 130 high. */
const column = ({ name, icon, temperature, wind }: Slot): Paint =>
  group(
    text(name, -52, 16, muted),
    at(0, -16, picture(icon, 46)),
    text(`${temperature}°`, 22, 23),
    text(`${wind} kt`, 50, 15, blue),
  );

/**
 * A list shorter than `count` gives fewer columns and no error.
 */
const strip = (slots: Slot[], count: number, step = 64) => row(step, slots.slice(0, count).map(column));

const present = ({ icon, temperature }: Slot) => row(92, [picture(icon, 88), text(`${temperature}°`, 0, 54)]);

/**
 * The direction is filled up to three digits, so 5 reads 005° and 270 stays as it is.
 */
const windOf = ({ direction, wind }: Slot) => `${String(direction).padStart(3, '0')}° ${wind} kt`;

export const watchNow = group(
  text(town.name, -96, 24, muted),
  at(0, -10, present(now), 1.25),
  text(windOf(now), 82, 26, blue),
);

export const watchForecast = (slots: Slot[]): Paint =>
  group(text(town.name, -104, 22, amber), at(0, 8, strip(slots, 4), 1.08));

export const liteForecast = ({ name, temperature, wind }: Slot): Paint =>
  group(
    text(name, -86, 28, '#161b24'),
    text(`${temperature}°C`, -4, 84, '#161b24'),
    text(`Wind ${wind} kt`, 78, 26, '#161b24'),
  );

export const watchFace = (slots: Slot[]): Paint =>
  group(text(town.name, -120, 18, amber), text('9:41', -62, 84), at(0, 58, strip(slots, 4), 0.88));

export const metarReport = (slot: Slot): Paint =>
  group(
    text(town.airport, -96, 38),
    text(`METAR ${slot.name}`, -54, 20, muted),
    at(0, -26, line(230)),
    text(windOf(slot), 10, 32, blue),
    text(`${slot.temperature}°C`, 56, 28),
    text(`Q${slot.pressure}`, 100, 24, amber),
  );

/**
 * The name sits above the value; both are placed around one centre, so figures in a row line up.
 */
const figure = (name: string, value: string) => group(text(name, -22, 15, muted), text(value, 12, 38));

/**
 * `second` moves the timer on by one and the distance at half that pace: 0 to 5 give 24:10 to
 * 24:15, and 4.64, 4.64, 4.65, 4.65, 4.66, 4.66. Beyond 49 the timer would pass 24:59.
 */
export const fourFields = (second: number, slots = hours): Paint =>
  group(
    at(0, -108, figure('TIMER', `24:${10 + second}`)),
    at(0, -66, line(320)),
    at(
      0,
      -24,
      group(row(140, [figure('PACE', '5:12'), figure('KM', `4.${64 + (second >> 1)}`)]), upright(84)),
    ),
    at(0, 18, line(320)),
    at(0, 80, strip(slots, 3, 72), 0.8),
  );

/**
 * Dots numbered up to `dots` are lit: 2 gives two white ones and a dark one, 0 leaves all three
 * dark.
 */
export const gettingReady = (dots: number): Paint =>
  group(
    text('Kovra', -30, 36, amber),
    text('Getting the forecast', 16, 20, muted),
    at(
      0,
      60,
      row(
        24,
        [1, 2, 3].map((dot) => disc(12, dot <= dots ? white : '#39414f')),
      ),
    ),
  );

/**
 * The speed is put together as text, so `second` must stay at 7 or below; 8 would read 27.10.
 */
export const rideScreen = (second: number): Paint =>
  group(
    at(0, -118, figure('SPEED', `27.${2 + second}`), 1.4),
    at(0, -62, line(250)),
    at(0, -20, group(row(124, [figure('KM', '41.8'), figure('BPM', `${138 + second}`)]), upright(84))),
    at(0, 22, line(250)),
    at(0, 102, strip(hours, 4, 60)),
  );

/** A device's menu with one entry chosen. */
export const menu = (title: string, entries: string[], chosen: number): Paint =>
  group(
    text(title, -104, 20, muted),
    ...entries.map((entry, index) =>
      at(
        0,
        -46 + 56 * index,
        index === chosen ? box(320, 52, 0, amber, text(entry, 0, 25, '#1d1503')) : text(entry, 0, 23),
      ),
    ),
  );

/**
 * The order in which the keys are written is the order of the rows on the screen.
 */
export type Settings = Record<string, string>;

export const settingsList = (title: string, settings: Settings, width = 320): Paint =>
  group(
    text(title, -124, 23),
    ...Object.entries(settings).map(([name, value], index) => {
      // Text starts 16 inside each side of the row: a width of 320 gives 144, and 252 gives 110.
      const edge = width / 2 - 16;
      const entry = group(
        at(-edge, 0, text(name, 0, 18, muted, 'left')),
        at(edge, 0, text(value, 0, 18, blue, 'right')),
      );
      // Rows are 56 high and 64 apart, which leaves a gap of 8.
      return at(0, -58 + 64 * index, box(width, 56, 12, '#242d3c', entry));
    }),
  );

const appIcon = box(92, 92, 22, ['#2c5fb8', '#17305e'], picture(days[0]!.icon, 70));

/**
 * The finger is painted last so that it lies over the button; by default it is an empty group.
 * Only the exact word Installed turns the button green.
 */
export const storePage = (action: string, finger: Paint = group()): Paint =>
  phone(
    'android',
    '#131924',
    group(
      at(0, -120, box(320, 44, 22, '#242d3c', text('Kovra', 0, 18, muted))),
      at(0, -24, appIcon),
      text('Kovra', 50, 26),
      text('Weather on your wrist', 82, 17, muted),
      at(0, 146, box(240, 52, 26, action === 'Installed' ? '#19794a' : '#1d6fe0', text(action, 0, 20))),
      at(80, 152, finger),
    ),
  );

const widgetGround = 'rgba(19,25,36,0.88)';

export const forecastWidget = (slots: Slot[]): Paint =>
  box(
    324,
    176,
    24,
    widgetGround,
    at(-144, 0, text(town.name, -64, 17, white, 'left')),
    at(0, 16, strip(slots, 5, 62), 0.96),
  );

export const smallWidget = box(
  154,
  154,
  24,
  widgetGround,
  text(town.name, -52, 16),
  at(0, -2, present(now), 0.68),
  text(windOf(now), 50, 15, blue),
);

/**
 * `frame` must be an index of `radarFrames`. The picture is sized a tenth above the longer side,
 * so 324 by 340 asks for 374.
 */
export const radarWidget = (frame: number, width: number, height: number): Paint =>
  box(
    width,
    height,
    24,
    widgetGround,
    picture(radarFrames[frame]!, Math.max(width, height) * 1.1),
    disc(16, white, disc(10, '#1d6fe0')),
  );

/**
 * The Record type makes the compiler ask for a wallpaper whenever a phone system is added.
 */
const wallpapers: Record<PhoneSystem, [string, string]> = {
  ios: ['#3f74c9', '#d98f7a'],
  android: ['#2f8577', '#1d3a5c'],
};

export function homeScreen(system: PhoneSystem, ...content: Paint[]): Paint {
  // A radius of 30 on a square of 60 makes a full circle, while 15 leaves rounded corners.
  const app = box(60, 60, system === 'ios' ? 15 : 30, 'rgba(255,255,255,0.22)');
  return phone(system, wallpapers[system], group(at(0, 232, row(86, [app, app, app, app])), ...content));
}

/**
 * Four columns 82 apart take about 328, which the scale of 0.84 brings to some 276 inside the 300
 * of the box.
 */
export const lockWidget = (slots: Slot[]): Paint =>
  box(300, 124, 20, 'rgba(12,16,26,0.55)', at(0, 0, strip(slots, 4, 82), 0.84));

export const lockScreen = (...content: Paint[]): Paint =>
  phone('ios', ['#27356e', '#b8648a'], group(text(town.name, -122, 19), text('9:41', -52, 104), ...content));
