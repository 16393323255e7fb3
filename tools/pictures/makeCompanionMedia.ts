/*
 * Renders the films and still pictures of the companion apps and writes them below
 * `sandbox/albums` and `img`. Screens come as Paint values, are put into a device, and are then
 * drawn either by `stage`, which fits a 640 by 480 layout to the film size, or by `draw` at their
 * own size. Films go through `saveFilm`, which encodes one at a time; the other pictures are
 * written directly. The four functions called at the end do all the work, and the tables inside
 * them use the file names as keys.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { createCanvas, type Canvas } from '@napi-rs/canvas';
import encoders from 'h264-mp4-encoder';
import { bikeComputer, phone, roundWatch, squareWatch, type PhoneSystem } from './companions/devices.ts';
import {
  amber,
  at,
  box,
  disc,
  group,
  picture,
  row,
  text,
  touch,
  white,
  type Paint,
} from './companions/paint.ts';
import { days, hours, landscape, radarFrames, town } from './companions/sampleWeather.ts';
import * as screens from './companions/screens.ts';

const root = resolve(import.meta.dirname, '../..');
/**
 * The same 4 to 3 shape as the layout, so `stage` needs only one scale, 720 / 640 = 1.125. Another
 * shape would leave bands or cut scenes off.
 */
const [width, height] = [720, 540];
const framesPerSecond = 15;
const fadeFrames = 3;

/**
 * `path` counts from the root of the project, and folders on the way are made when needed. An
 * existing file is overwritten.
 */
function save(path: string, content: Uint8Array | string) {
  const file = resolve(root, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}

/**
 * A Paint draws around its origin, so it is moved to the middle of the canvas before it is run.
 */
function draw(paint: Paint, canvasWidth: number, canvasHeight: number): Canvas {
  const canvas = createCanvas(canvasWidth, canvasHeight);
  at(canvasWidth / 2, canvasHeight / 2, paint)(canvas.getContext('2d'));
  return canvas;
}

/** Scenes are laid out for 640 by 480. */
const stage = (scene: Paint) =>
  draw(box(width, height, 0, '#2a3850', at(0, 0, scene, width / 640)), width, height);

/**
 * The ending of the name picks the format: `.png` gives PNG, and any other ending gets WebP data.
 */
const savePicture = (path: string, canvas: Canvas) =>
  save(
    `sandbox/albums/${path}`,
    path.endsWith('.png') ? canvas.toBuffer('image/png') : canvas.toBuffer('image/webp', 85),
  );

/** Each scene stands for a while and fades into the next, the last into the first. */
async function saveFilm(path: string, scenes: Paint[], secondsPerScene = 2) {
  const encoder = await encoders.createH264MP4Encoder();
  // Whole frames only: 2 seconds make 30, and 2.5 seconds make 37.5, rounded to 38.
  const heldFrames = Math.round(secondsPerScene * framesPerSecond);
  // As long as the whole film, so that no further key frame is asked for after the first one.
  const groupOfPictures = scenes.length * heldFrames;
  // The encoder takes its settings when it is initialized, so they have to be in place before that
  // call.
  Object.assign(encoder, {
    width,
    height,
    frameRate: framesPerSecond,
    quantizationParameter: 27,
    speed: 5,
    groupOfPictures,
  });
  encoder.initialize();
  // Each scene is drawn once and then copied into its frames, which spares painting it again for
  // every one.
  const stills = scenes.map(stage);
  const context = createCanvas(width, height).getContext('2d');
  for (const [index, still] of stills.entries()) {
    // `left` counts the frames that remain for this scene, the current one included.
    for (let left = heldFrames; left > 0; left--) {
      // The line for the fade leaves a lower alpha behind; without this reset the next still would
      // be mixed with the old frame.
      context.globalAlpha = 1;
      context.drawImage(still, 0, 0);
      // Stays 0 until three frames are left, which then show the next scene at 0.25, 0.5 and 0.75.
      // The frame after that belongs to the next scene in full.
      context.globalAlpha = Math.max(0, 1 - left / (fadeFrames + 1));
      // The remainder leads from the last scene back to the first, so the film loops without a
      // jump. A film of one scene fades into itself.
      context.drawImage(stills[(index + 1) % stills.length]!, 0, 0);
      encoder.addFrameRgba(context.getImageData(0, 0, width, height).data);
    }
  }
  // The file is complete only after this call, so it has to come before the read.
  encoder.finalize();
  save(`sandbox/albums/${path}.mp4`, encoder.FS.readFile(encoder.outputFilename));
  // The encoder's memory lies outside the reach of the garbage collector and has to be given back
  // by hand, once the file has been read.
  encoder.delete();
}

/**
 * The arrow passes on the screen alone. A bare `map(roundWatch)` would also hand over the index,
 * as the second argument that the lite film uses for a colour.
 */
const onWatch = (...shown: Paint[]) => shown.map((screen) => roundWatch(screen));
/**
 * Six values, which keep the counting figures of `fourFields` and `rideScreen` within their
 * digits.
 */
const seconds = [0, 1, 2, 3, 4, 5];
/**
 * Shared by the watch and the bike computer; each film adds the finished data screen as its own
 * last scene.
 */
const addingField = [
  screens.menu('Activity', ['Data screens', 'Alerts', 'Laps'], 0),
  screens.menu('Data screens', ['Layout', 'Edit fields', 'Remove'], 1),
  screens.menu('Choose a field', ['Timer', 'Distance', 'Kovra'], 2),
];
const layouts = (chosen: number) => screens.menu('Layout', ['1 field', '2 fields', '4 fields'], chosen);
const units = { Temperature: '°C', Wind: 'kt' };
/**
 * The units are spread in last so that they end up as the bottom rows wherever `common` is used.
 */
const common = { Location: 'Current', Model: 'ECMWF', ...units };

async function makeDeviceAlbum() {
  // Each entry holds the arguments of `saveFilm` after the path: the scenes and, if the default of
  // 2 seconds does not suit, the time for each. Six scenes at 1 second make a film of 6 seconds.
  const films: Record<string, [Paint[], number?]> = {
    'widget-anim-2': [onWatch(screens.watchNow, screens.watchForecast(hours), screens.watchForecast(days))],
    'widget-lite-anim': [hours.slice(0, 3).map((slot) => roundWatch(screens.liteForecast(slot), '#c3cbc0'))],
    'watchface-anim-2': [onWatch(screens.watchFace(hours), screens.watchFace(days))],
    'metar-anim': [onWatch(...hours.slice(0, 3).map(screens.metarReport))],
    'kovra-garmin-instructions-connect-iq': [
      [
        screens.storePage('Install'),
        screens.storePage('Install', touch),
        screens.storePage('Installed'),
        ...onWatch(screens.watchNow),
      ],
      1.4,
    ],
    'garmin-data-field-runner-v2': [onWatch(...seconds.map((second) => screens.fourFields(second))), 1],
    'data-field-watch-how-to-initial-v2': [
      onWatch(...[1, 2, 3].map(screens.gettingReady), ...[0, 1].map((second) => screens.fourFields(second))),
      1,
    ],
    'data-field-watch-how-to-setting-v2': [onWatch(...addingField, screens.fourFields(0))],
    'data-field-watch-how-to-4-fields-v2': [onWatch(layouts(2), screens.fourFields(0))],
    'data-field-watch-how-to-1-field-v2': [onWatch(layouts(0), screens.watchForecast(hours))],
    'garmin-data-field-edge-v2': [seconds.map(screens.rideScreen).map(bikeComputer), 1],
    'kovra-instructions-garmin-edge-data-field': [[...addingField, screens.rideScreen(0)].map(bikeComputer)],
  };
  // Waiting for each film keeps a single encoder in memory at a time.
  for (const [name, film] of Object.entries(films)) await saveFilm(`garmin/${name}`, ...film);

  const inPhoneApp = (title: string, settings: screens.Settings) =>
    phone('android', '#131924', screens.settingsList(title, settings));
  // Settings are written in the order of their rows, so an entry before a spread stands above the
  // shared ones.
  const pictures = {
    'widget-settings-mobile-2': inPhoneApp('Weather Widget', common),
    'watchface-settings-mobile-2': inPhoneApp('Watch Face', { Forecast: 'Hourly', ...common }),
    'datafield-settings-mobile-2': inPhoneApp('Data Field', { Step: '3 hours', Model: 'ECMWF', ...units }),
    'metar-settings-mobile-01': inPhoneApp('METAR Widget', {
      Airport: town.airport,
      ...units,
      Pressure: 'hPa',
    }),
    'watchface-settings-types': at(
      0,
      0,
      row(400, onWatch(screens.watchFace(hours), screens.watchFace(days))),
      0.78,
    ),
    'watchface-settings-watch': roundWatch(screens.menu('Forecast', ['Hourly', 'Daily', 'Units'], 0)),
  };
  for (const [name, scene] of Object.entries(pictures)) savePicture(`garmin/${name}.webp`, stage(scene));
}

async function makeWidgetAlbum() {
  const { forecastWidget, homeScreen, lockScreen, lockWidget, radarWidget, smallWidget } = screens;
  // The indexes of the radar pictures; each becomes one scene, so more pictures make longer films.
  const frames = [...radarFrames.keys()];
  const films: [PhoneSystem, home: string, forecast: string, radar: string][] = [
    ['ios', 'IOS_W_HOMESCREN', 'AN_7_V3', 'AN_8_V2'],
    ['android', 'AN_W_HOMESCREEN', 'AN_W_FORECAST', 'AN_W_RADAR'],
  ];
  for (const [system, home, forecast, radar] of films) {
    // Only the radar differs between the scenes, so the rest of the home screen stands still while
    // they fade.
    const showAll = (frame: number) =>
      homeScreen(
        system,
        at(0, -66, forecastWidget(days)),
        at(0, 112, row(170, [smallWidget, radarWidget(frame, 154, 154)])),
      );
    // Called with both orders of the two lists, so the daily and hourly forecasts change places in
    // the film.
    const showForecasts = (upper: typeof days, lower: typeof days) =>
      homeScreen(system, at(0, -70, forecastWidget(upper), 0.96), at(0, 108, forecastWidget(lower), 0.96));
    await saveFilm(`native/${home}`, frames.map(showAll), 0.7);
    await saveFilm(`native/${forecast}`, [showForecasts(days, hours), showForecasts(hours, days)], 2.5);
    await saveFilm(
      `native/${radar}`,
      frames.map((frame) => homeScreen(system, at(0, 18, radarWidget(frame, 324, 340)))),
      0.7,
    );
  }
  await saveFilm(
    'native/IOS_W_LOCKSCREEN',
    [days, hours].map((slots) => lockScreen(at(0, 90, lockWidget(slots)))),
    2.5,
  );

  // `as const` keeps each entry a pair of title and settings; without it the loop below would get
  // a mixture of both types for either part.
  const sheets = {
    Forecast_settings: [
      'Forecast',
      { Location: 'Current', Model: 'ECMWF', Detail: 'Days', Look: 'Dark', Wind: 'kt' },
    ],
    Radar_settings: [
      'Radar',
      { Location: 'Current', Layer: 'Radar', Zoom: 'Region', Look: 'Dark', Legend: 'Off' },
    ],
    AN_Settings: [
      'Widget',
      { Location: 'Current', Shows: 'Days', Font: 'Medium', Opacity: '88 %', Look: 'Dark' },
    ],
  } as const;
  for (const [name, [title, settings]] of Object.entries(sheets)) {
    // Rows of 252 leave 14 on each side of the 280. Moved up by 44, the fifth row ends at 182,
    // inside the lower edge at 210.
    const sheet = box(280, 420, 0, '#131924', at(0, -44, screens.settingsList(title, settings, 252)));
    // Drawn at its own size, without the ground and scale of `stage`.
    savePicture(`native/${name}.png`, draw(sheet, 280, 420));
  }
  const families = group(at(0, -100, lockWidget(days), 1.4), at(0, 100, lockWidget(hours), 1.4));
  savePicture('native/lockScreenWidgetFamiliesNoBG.png', stage(families));
  // The pale box is 16 larger both ways than the widget on it, which shows as a frame 8 wide.
  const chosen = box(316, 140, 26, 'rgba(255,255,255,0.45)', lockWidget(days));
  savePicture('a/edit-lockscreen.png', stage(lockScreen(at(0, 90, chosen), at(140, 146, touch))));
}

function makeWatchFacePictures() {
  save(
    'img/watchFace/watchFacePreview.png',
    draw(squareWatch(screens.watchFace(hours)), 435, 580).toBuffer('image/png'),
  );
  save(
    'img/watchFace/SVG/Symbol-only - Large - Light@1x.svg',
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 18 24" fill="none" stroke="#fff" stroke-width="1.8" ' +
      'stroke-linecap="round"><rect x="2" y="5" width="14" height="14" rx="4"/><path d="M6 1.5h6M6 22.5h6M9 9v6M6 12h6"/></svg>\n',
  );
}

function makeGalleryPictures() {
  // Banners are laid out directly in their 720 by 405 pixels and do not pass through `stage`.
  const banner = (ground: [string, string], ...content: Paint[]) =>
    draw(box(720, 405, 0, ground, ...content), 720, 405);
  // Thirteen points 15° apart on a half circle, from (-270, 150) over (0, -120) to (270, 150).
  // Step 4 stands at 60° and carries the sun, near (-135, -84). The ground painted afterwards
  // starts at 150 and hides the lower halves of the two end points.
  const sunPath = Array.from({ length: 13 }, (_, step) => {
    const angle = (Math.PI * step) / 12;
    return at(
      -270 * Math.cos(angle),
      150 - 270 * Math.sin(angle),
      step === 4 ? disc(110, '#ffffff30', disc(72, amber)) : disc(12, white),
    );
  });
  // One bar for each force from 0 to 12, growing from 40 to 304. Taking off half the height keeps
  // every foot at 140. The hue falls from 215 to -25, which is the same angle as 335.
  const bars = Array.from({ length: 13 }, (_, force) => {
    const tall = 40 + 22 * force;
    return group(
      at(0, 140 - tall / 2, box(38, tall, 10, `hsl(${215 - 20 * force} 62% 56%)`)),
      text(String(force), 168, 22),
    );
  });
  // Each bar stands on 110, where the dark ground of the banner begins: a wind of 7 is 238 high
  // with its centre at -9. Places 3 to 8, with winds of 5 and more, are the amber ones.
  const winds = [2, 2, 3, 5, 6, 7, 7, 6, 5, 3, 2].map((wind, hour) =>
    at(0, 110 - 17 * wind, box(44, 34 * wind, 10, hour >= 3 && hour <= 8 ? amber : '#ffffff60')),
  );
  // Lines lie 240 and 130 apart and half a cell off the centre, so the middle cell surrounds the
  // origin. The label of 238 by 128 fits just between its lines. The last lines, at 600 and 325,
  // fall outside the banner.
  const grid = [-2, -1, 0, 1, 2].flatMap((i) => [
    at(240 * i + 120, 0, box(2, 405, 0, '#ffffff90')),
    at(0, 130 * i + 65, box(720, 2, 0, '#ffffff90')),
  ]);
  const banners = {
    daylight: banner(
      ['#2f62b5', '#f0a36b'],
      ...sunPath,
      at(0, 190, box(720, 80, 0, '#1c3047')),
      text('16 h 48 min', 70, 58),
    ),
    beaufort: banner(['#1c3047', '#131924'], row(50, bars)),
    sailing: banner(
      ['#2f62b5', '#5a8fc8'],
      row(58, winds),
      at(0, 165, box(720, 110, 0, '#1c3047', text('10:00 – 15:00', 0, 52))),
    ),
    locator: banner(
      ['#000', '#000'],
      picture(landscape, 720),
      ...grid,
      box(238, 128, 0, '#131924d0', text('JO22ki', 0, 52, amber)),
    ),
    'moon-gardening': banner(['#17383c', '#131924'], disc(180, white)),
    'old-barometer': banner(['#2c2a48', '#131924'], disc(260, '#242d3c', text('1013 hPa', 0, 44))),
  };
  for (const [name, canvas] of Object.entries(banners))
    savePicture(`plugins/kovra-plugin-${name}.webp`, canvas);
}

// The films are awaited one album after the other; the pictures after them are written without
// waiting.
await makeDeviceAlbum();
await makeWidgetAlbum();
makeWatchFacePictures();
makeGalleryPictures();
