/*
 * Builds the items that dashboards and group bins hold when the sandbox starts. Small builder
 * functions turn a title, a place and a few settings into contents without an id, and two tables
 * sort these by dashboard and by bin. `createSampleItems` then stamps every content with an id, an
 * order and times that follow from its position in its list. The contents are made once, when the
 * module loads, so a caller's `now` changes nothing but the times.
 */
import { trashPrefix, type Item } from './Item';

type Content = { type: string; title: string } & Record<string, unknown>;
type Place = [lat: number, lon: number];

const hourMs = 3_600_000;
const compass = ['N', 'NE', 'E', 'SE', 'S', 'SW', 'W', 'NW'];

const view = (
  title: string,
  description: string,
  overlay: string,
  [lat, lon]: Place,
  zoom: number,
  pois = 'empty',
) => ({
  ...{ type: 'view', title, description, overlay, model: 'ecmwf', pois, icon: 'placeholder' },
  boundaries: { lat, lon, zoom },
});

/**
 * `subject` is spread last, so its `favType` and extra fields join the common ones and would
 * replace any of the same name. Passing a subject drops the default whole, so it has to bring its
 * own `favType`.
 */
const favourite = (title: string, [lat, lon]: Place, cc: string, subject: object = { favType: 'fav' }) => ({
  ...{ type: 'fav', title, description: '', lat, lon, cc, pin2top: 0, pin2homepage: 0 },
  ...subject,
});

const alert = (title: string, description: string, [lat, lon]: Place, condition: object) => ({
  ...{ type: 'alert', title, description, lat, lon, locationName: title, conditions: [condition] },
  ...{ model: null, priority: 0, hasCustomDescription: true, suspended: false, userInterest: 'other' },
});

/**
 * Lists the whole compass, so the speed range alone tells these alerts apart. Each result holds
 * the same `compass` array, so a change to one alert's directions would reach them all.
 */
const wind = (from: number, to: number) => ({
  type: 'wind',
  rangeWindMetersPerSecond: { from, to },
  directions: compass,
});

/**
 * Each stop is a value followed by red, green and blue. The map splits off the value and adds full
 * opacity: `[0, 38, 110, 96]` becomes `[0, [38, 110, 96, 255]]`.
 */
const palette = (
  title: string,
  description: string,
  overlay: string,
  stops: [number, number, number, number][],
) => ({
  ...{ type: 'color_palette', title, description, overlay },
  gradient: stops.map(([value, ...color]) => [value, [...color, 255]]),
});

/**
 * The sample's name yields both the file id and the file names: `hike` with `gpx` gives
 * `sample-hike` and `hike.gpx`. Two dashboards use `coast` and so point at one stored file.
 * Describing an upload reads its content by this id, so the upload store must know it.
 */
const upload = (title: string, description: string, sample: string, uploadType: string) => ({
  ...{ type: 'upload', title, description, uploadType, showSpeed: false, avatar: '', username: 'marta' },
  ...{ fileId: `sample-${sample}`, fileName: `${sample}.${uploadType}`, name: `${sample}.${uploadType}` },
});

/**
 * Carries no `fileId`, so it is described by its source address and not by a stored copy. The path
 * starts with `/sandbox/` because that prefix is what gets completed with the sandbox's origin.
 */
const ferries = (title: string, description: string) => ({
  ...{ type: 'dynamic_upload', title, description, uploadType: 'geojson', minUpdateInterval: 60 },
  url: '/sandbox/media/live/ferries.geojson',
});

const daylight = {
  type: 'plugin',
  title: 'Daylight',
  description: 'How long the day is in the middle of the map.',
  url: '/sandbox/gallery/kovra-plugin-daylight',
};

const trafficLights = palette(
  'Go or no-go',
  'Green is fine, amber needs a second look, red stays at home.',
  'wind',
  [
    [0, 38, 110, 96],
    [5, 64, 160, 90],
    [9, 226, 190, 60],
    [13, 226, 110, 40],
    [18, 190, 36, 48],
    [35, 70, 16, 70],
  ],
);

/**
 * The stops at 273 and 273.3 lie so close together that blue turns to green almost at once, which
 * makes the edge.
 */
const frost = palette('Frost line', 'A sharp edge at the freezing point.', 'temp', [
  [233, 236, 228, 250],
  [258, 104, 92, 190],
  [273, 96, 176, 232],
  [273.3, 70, 130, 84],
  [293, 222, 184, 70],
  [313, 170, 44, 40],
]);

/**
 * The keys are dashboard ids, and the place in a list decides an item's id, order and age. Adding
 * an entry anywhere but at the end therefore renumbers those after it.
 */
const contentsByDashboard: Record<string, Content[]> = {
  'summit-days': [
    view('Ridge winds', 'Look here before every start.', 'gust', [46.3, 8.2], 7),
    favourite('Zermatt', [46.02, 7.749], 'ch'),
    alert('Jungfraujoch', 'Too much wind on the ridge', [46.547, 7.982], wind(9, 50)),
    trafficLights,
    upload('Tour of the week', 'The track that we walk with the guests.', 'hike', 'gpx'),
    ferries('Ferries to the spring camp', 'For the climbing weeks in Dalmatia.'),
    daylight,
  ],
  'avalanche-watch': [
    view('New snow in the Alps', '', 'snowAccu', [46.7, 10.2], 6, 'cams'),
    alert('Davos', 'Hard frost', [46.802, 9.836], {
      type: 'temperature',
      rangeKelvin: { from: 233.15, to: 268.15 },
    }),
    favourite('Zürich Airport', [47.458, 8.548], 'ch', { favType: 'airport', icao: 'LSZH' }),
    favourite('Zürich weather station', [47.458, 8.548], 'ch', { favType: 'station', stationId: 'ad-LSZH' }),
    frost,
  ],
  regatta: [
    view('Race area', 'From Porto to the Algarve.', 'wind', [39.2, -9.6], 6, 'wind'),
    favourite('Porto to Cascais', [41.1, -8.9], 'pt', {
      favType: 'route',
      route: 'boat/41.1,-8.9;39.35,-9.7;38.65,-9.5',
    }),
    alert('Cascais', 'A good sailing breeze', [38.68, -9.42], wind(4, 11)),
    upload('Course', '', 'coast', 'gpx'),
  ],
  'coastal-notices': [
    view('Waves in the Adriatic', 'The state of the sea on the ferry lanes.', 'waves', [42.6, 16.2], 6),
    favourite('Split', [43.508, 16.44], 'hr'),
    alert('Strait of Otranto', 'Too much wind for small craft', [40.2, 18.9], wind(7, 50)),
    trafficLights,
    upload('Patrol off Portugal', 'Our partners’ route this month.', 'coast', 'gpx'),
    ferries('Ferries under way', ''),
    daylight,
  ],
  'duty-room': [favourite('Bari', [41.125, 16.867], 'it')],
};

/** The group's bin, the dashboard that it came from, and the item. There is no dashboard `last-season` any more. */
const deleted: [string, string, Content][] = [
  ['guides', 'summit-days', favourite('Chamonix', [45.924, 6.869], 'fr')],
  ['guides', 'last-season', view('Dolomites in autumn', '', 'rain', [46.5, 11.9], 8)],
  ['rescue', 'avalanche-watch', view('Freezing level', '', 'deg0', [46.7, 10.2], 6)],
];

/** What the members of the sample organisations have shared when the sandbox starts. */
export function createSampleItems(now: number): Item[] {
  function complete(content: Content, dashboardId: string, index: number): Item {
    // Each item is seven hours older than the one before it: index 0 dates from 7 hours before
    // `now`, index 2 from 21.
    const time = new Date(now - (index + 1) * 7 * hourMs).toISOString();
    const id = `${dashboardId}-${index + 1}`;
    return {
      ...content,
      id,
      dashboardId,
      order: index + 1,
      createdByUserId: 0,
      createdAt: time,
      updatedAt: time,
    };
  }
  // In the bins the index counts through the whole `deleted` list, not through one bin. The item
  // of `rescue` stands third there, so its id ends in `-3` and its order is 3, though it is alone
  // in its bin. The bin's prefixed group id takes the place of the dashboard id, and
  // `formerDashboardId` keeps where the item came from.
  return [
    ...Object.entries(contentsByDashboard).flatMap(([dashboardId, contents]) =>
      contents.map((content, index) => complete(content, dashboardId, index)),
    ),
    ...deleted.map(([groupId, formerDashboardId, content], index) => ({
      ...complete(content, trashPrefix + groupId, index),
      formerDashboardId,
    })),
  ];
}
