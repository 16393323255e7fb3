/*
 * Builds the sample uploads as real GPX, KML and GeoJSON text, and the moving ferry file. A tour
 * starts from a centre: the large towns around it are chosen and put in order, and one of three
 * writers turns them into a file. The hike and the sea passages go through `sampleRoute` instead.
 * Positions are [lon, lat] throughout, rounded by `toPosition`. `createSampleFiles` finally gives
 * all samples the fields that an upload needs.
 */
import { createCanvas } from '@napi-rs/canvas';
import { findCitiesAround, listGreatCities, type City } from '../maps/cities';
import { sampleRoute, type RoutePoints } from '../world/products/routeSamples';
import { elevationAt } from '../world/terrain';
import type { UploadedFile } from './createUploads';

type Sample = Pick<UploadedFile, 'name' | 'type' | 'content'> & { id: string; showSpeed?: boolean };

const authors = ['alpine_anna', 'skipper_tom', 'maps_by_mei', 'noor', 'pedal_paul'];
const tourCount = 22;
/**
 * Months count from 0 in `Date.UTC`, so the first 6 means July; the last one is the hour.
 */
const hikeStartTs = Date.UTC(2025, 6, 12, 6);

/**
 * Replaces in a single pass, so the ampersand of a reference just written is not escaped again:
 * "&" becomes "&#38;".
 */
const escapeXml = (text: string) => text.replace(/[<>&"]/g, (character) => `&#${character.charCodeAt(0)};`);
const round = (degrees: number) => Number(degrees.toFixed(5));
const toPosition = ({ lat, lon }: { lat: number; lon: number }): RoutePoints[number] => [
  round(lon),
  round(lat),
];

/** The largest towns around a place, in the order in which they lie around it. */
function findTowns(lat: number, lon: number, radiusKm: number, count: number): City[] {
  // The angle runs from −π to π, so the sorted towns begin just south of west and go on by south,
  // east and north. A line through them therefore goes round the centre and does not zigzag.
  const getAngle = (city: City) => Math.atan2(city.lat - lat, city.lon - lon);
  // With a radius of 120 km, towns within 40 km are left out, the centre itself among them. The
  // first sort decides which towns stay, the second only their order, so `slice` has to stand
  // between them. There may be fewer than `count`.
  return findCitiesAround(lat, lon, radiusKm)
    .filter(({ km }) => km > radiusKm / 3)
    .map(({ city }) => city)
    .sort((a, b) => b.population - a.population)
    .slice(0, count)
    .sort((a, b) => getAngle(a) - getAngle(b));
}

const circle = (lat: number, lon: number, degrees: number): RoutePoints =>
  Array.from({ length: 49 }, (_, i) => {
    // There are 48 steps of 7.5 degrees. The remainder brings the 49th point back to angle 0, so
    // the ring closes on exactly its first position.
    const angle = ((i % 48) * Math.PI) / 24;
    // A degree of longitude shrinks with the cosine of the latitude. At 60 degrees north the
    // offset is doubled, which keeps the circle round on the ground.
    return toPosition({
      lat: lat + degrees * Math.sin(angle),
      lon: lon + (degrees * Math.cos(angle)) / Math.cos((lat * Math.PI) / 180),
    });
  });

/**
 * Needs at least one point, since the start marker is taken from the first. `getDetails` is called
 * once for each point, in order, and its result goes into the file unescaped, so it may hold tags.
 */
function writeGpx(
  name: string,
  points: RoutePoints,
  getDetails: (index: number) => string = () => '',
): string {
  const trackPoints = points.map(
    ([lon, lat], i) => `<trkpt lat="${lat}" lon="${lon}">${getDetails(i)}</trkpt>`,
  );
  const [lon, lat] = points[0]!;
  return `<?xml version="1.0" encoding="utf-8"?>
<gpx version="1.1" creator="Kovra" xmlns="http://www.topografix.com/GPX/1/1">
<wpt lat="${lat}" lon="${lon}"><name>Start</name></wpt>
<trk><name>${escapeXml(name)}</name><trkseg>
${trackPoints.join('\n')}
</trkseg></trk>
</gpx>`;
}

/** On foot over the pass, down by bicycle, and home by train, which speeds up as the valley widens. */
function createHike(): Sample {
  const name = 'Over the pass, home by train';
  const stops: RoutePoints = [
    [7.86, 46.68],
    [8.04, 46.62],
    [8.1, 46.655],
    [8.19, 46.725],
    [8.04, 46.76],
    [7.86, 46.69],
  ];
  const samples = sampleRoute(stops, 600);
  const points = samples.map(({ lat, lon }, i) =>
    toPosition({ lat: lat + 0.003 * Math.sin(i / 7), lon: lon + 0.003 * Math.sin(i / 11) }),
  );
  // Adds up over the calls of the callback below, which is correct only because `writeGpx` asks
  // for the points in order.
  let ts = hikeStartTs;
  const content = writeGpx(name, points, (i) => {
    // Walking stays between 3.5 and 5.5 km/h and cycling between 16 and 44. The train begins at 55
    // and gains 1 km/h every six points, so it does 65 at point 400.
    const kmh = i < 220 ? 4.5 + Math.sin(i / 15) : i < 340 ? 30 + 14 * Math.sin(i / 12) : 55 + (i - 340) / 6;
    // Metres divided by km/h, times 3600, gives milliseconds: 100 m at 4.5 km/h take 80,000 ms, or
    // 80 s. The distance of the second sample serves for every step, so the samples have to be
    // evenly spaced.
    ts += (samples[1]!.distance / kmh) * 3600;
    const [lon, lat] = points[i]!;
    return `<ele>${Math.round(elevationAt(lat, lon))}</ele><time>${new Date(ts).toISOString()}</time>`;
  });
  return { id: 'hike', name, type: 'gpx', content, showSpeed: true };
}

function createPassage(id: string, name: string, stops: RoutePoints): Sample {
  return { id, name, type: 'gpx', content: writeGpx(name, sampleRoute(stops, 120).map(toPosition)) };
}

function drawIcon(color: string): string {
  const canvas = createCanvas(64, 64);
  const context = canvas.getContext('2d');
  context.arc(32, 32, 16, 0, 2 * Math.PI);
  Object.assign(context, { fillStyle: color, strokeStyle: '#fff', lineWidth: 6 });
  context.fill();
  // Stroked after the fill, so that the white ring lies on top of the disc. It reaches 3 pixels
  // beyond the radius of 16.
  context.stroke();
  return canvas.toDataURL('image/png');
}

function writeKml(name: string, centre: { lat: number; lon: number }, towns: City[]): string {
  // Joining turns each inner array into text with commas, so [[7.8, 46], [8, 47]] becomes "7.8,46
  // 8,47", the form that KML expects.
  const coordinates = (points: RoutePoints) => `<coordinates>${points.join(' ')}</coordinates>`;
  const placemark = (title: string, style: string, shape: string) =>
    `<Placemark><name>${escapeXml(title)}</name><styleUrl>#${style}</styleUrl>${shape}</Placemark>`;
  const stops = towns.map((town) =>
    placemark(town.name, 'stop', `<Point>${coordinates([toPosition(town)])}</Point>`),
  );
  const way = `<LineString>${coordinates([...towns, towns[0]!].map(toPosition))}</LineString>`;
  const zone = `<LinearRing>${coordinates(circle(centre.lat, centre.lon, 0.15))}</LinearRing>`;
  // The XML declaration must be the very first thing in the text. KML writes colours as alpha,
  // blue, green, red, so 662f2fc6 is a red at 40 percent. The icon is embedded as a data URL, so
  // the file needs no second one beside it.
  return `<?xml version="1.0" encoding="utf-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2"><Document><name>${escapeXml(name)}</name>
<Style id="stop"><IconStyle><Icon><href>${drawIcon('#1d6fe0')}</href></Icon></IconStyle></Style>
<Style id="way"><LineStyle><color>ffffffff</color><width>4</width></LineStyle></Style>
<Style id="zone"><LineStyle><color>ff2f2fc6</color><width>2</width></LineStyle><PolyStyle><color>662f2fc6</color></PolyStyle></Style>
<Folder><name>Turning points</name>
${stops.join('\n')}
</Folder>
<Folder><name>Course</name>
${placemark('Course', 'way', way)}
${placemark('Keep out', 'zone', `<Polygon><outerBoundaryIs>${zone}</outerBoundaryIs></Polygon>`)}
</Folder>
</Document></kml>`;
}

const toFeature = (name: string, type: string, coordinates: unknown) => ({
  type: 'Feature',
  properties: { name },
  geometry: { type, coordinates },
});

function writeGeoJson({ lat, lon }: { lat: number; lon: number }, towns: City[]): string {
  // The second ring is a hole. GeoJSON wants outer rings counterclockwise, as `circle` draws them,
  // and holes clockwise, hence the reversal.
  const features = [
    toFeature('Outskirts', 'Polygon', [circle(lat, lon, 0.3), circle(lat, lon, 0.12).reverse()]),
    ...towns.map((town) =>
      toFeature(`To ${town.name}`, 'LineString', [toPosition({ lat, lon }), toPosition(town)]),
    ),
    ...towns.map((town) => toFeature(town.name, 'Point', toPosition(town))),
  ];
  return JSON.stringify({ type: 'FeatureCollection', features });
}

function createTour(
  id: string,
  name: string,
  type: Sample['type'],
  centre: { lat: number; lon: number },
): Sample[] {
  const towns = findTowns(centre.lat, centre.lon, 120, 6);
  // Fewer than three towns make no round trip. The empty list lets callers spread the result
  // without a check, and it spares the writers, which rely on `towns[0]`.
  if (towns.length < 3) return [];
  // Functions, so that only the format asked for is written.
  const writers = {
    gpx: () => writeGpx(name, [...towns, towns[0]!].map(toPosition)),
    kml: () => writeKml(name, centre, towns),
    geojson: () => writeGeoJson(centre, towns),
  };
  return [{ id, name, type, content: writers[type]() }];
}

/** What the community has published when the sandbox starts. */
export function createSampleFiles(): (UploadedFile & { id: string })[] {
  const tours = [
    ['gpx', 'Ride around'],
    ['kml', 'Air rally of'],
    ['geojson', 'Day trips from'],
  ] as const;
  const longName =
    'All the market towns that we visited by bicycle during three rainy summers around Ljubljana';
  const samples = [
    createHike(),
    createPassage('coast', 'Down the coast of Portugal', [
      [-8.9, 41.1],
      [-9.15, 40.1],
      [-9.7, 39.35],
      [-9.65, 38.65],
      [-9.05, 37.9],
      [-9.15, 36.9],
      [-8.0, 36.85],
    ]),
    createPassage('pacific', 'From Fiji to Tonga', [
      [178.45, -18.25],
      [179.4, -18.9],
      [-178.9, -19.5],
      [-175.3, -21.0],
    ]),
    ...createTour('rally', 'Air rally of Munich', 'kml', { lat: 48.14, lon: 11.58 }),
    ...createTour('trips', 'Day trips from Lyon', 'geojson', { lat: 45.76, lon: 4.84 }),
    ...createTour('market-towns-of-three-summers', longName, 'gpx', { lat: 46.06, lon: 14.51 }),
    ...listGreatCities(3_000_000)
      .slice(0, tourCount)
      .flatMap((city, i) =>
        createTour(`tour-${i + 1}`, `${tours[i % 3]![1]} ${city.name}`, tours[i % 3]![0], city),
      ),
  ];
  // The order matters to `createUploads`, which gives later entries an earlier time. Tours without
  // enough towns are already gone here, so the index that picks the author can differ from the
  // number in a tour's id.
  return samples.map(({ id, showSpeed = false, ...sample }, i) => ({
    ...sample,
    id: `sample-${id}`,
    fileName: `${id}.${sample.type}`,
    showSpeed,
    openData: true,
    username: authors[i % authors.length]!,
  }));
}

const crossingMs = 20 * 60_000;

/** Ferries that cross the Adriatic, each with the way it has come; it is another file at every second. */
export function writeFerries(now: number): string {
  const crossings: [string, RoutePoints][] = [
    [
      'Ancona - Split',
      [
        [13.55, 43.65],
        [16.3, 43.42],
      ],
    ],
    [
      'Bari - Dubrovnik',
      [
        [16.9, 41.2],
        [18.0, 42.6],
      ],
    ],
    [
      'Brindisi - Vlorë',
      [
        [18.05, 40.68],
        [19.3, 40.5],
      ],
    ],
  ];
  const features = crossings.flatMap(([name, [from, to]], i) => {
    // The part of the crossing that is done, from 0 up to but not including 1; then the ferry
    // starts again from its first port. The index sets the ferries a third of a crossing apart: 5
    // minutes into a crossing the first is at 0.25 and the second at about 0.58.
    const share = (now / crossingMs + i / crossings.length) % 1;
    // Goes straight in degrees, one axis at a time: halfway from Ancona, the longitude is 13.55 +
    // 0.5 × 2.75 = 14.925.
    const place = from!.map((degrees, axis) => round(degrees + share * (to![axis]! - degrees)));
    return [toFeature(name, 'LineString', [from, place]), toFeature(name, 'Point', place)];
  });
  return JSON.stringify({ type: 'FeatureCollection', features });
}
