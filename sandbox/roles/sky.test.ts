/*
 * Checks that the sample weather agrees with itself: what radar, satellite and lightning roles
 * serve is decoded and held against the world model they are meant to show. Roles are run without
 * a server, through their compiled routes and with a clock that the test sets. Most checks look at
 * one moment, sample a grid of pixels in a tile and compare averages, because single pixels may
 * differ.
 */
import type { ServerResponse } from 'node:http';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { expect, test } from 'vitest';
import { checkerboardCellPx } from '../../plugins/radar-plus/satellite/checkerboard';
import {
  decodeLiveStrikes,
  decodeStrikeFrame,
  splitHourContainer,
} from '../../plugins/radar-plus/lightning/strikeFormats';
import { createContext } from '../server/createContext';
import { compileRoutes, matchRoute, type Role, type SandboxRequest } from '../server/routes';
import { coldestKelvin, warmestKelvin } from '../sky/drawClouds';
import { toDbz } from '../sky/drawEchoes';
import { getRadarSites } from '../sky/radarSites';
import { findStrikes, frameMs, type StrikeRow } from '../sky/strikes';
import type { Tile } from '../sky/tileGrid';
import { toLatitude, toMercatorY } from '../world/mercator';
import { weatherAt } from '../world/weatherAt';
import { lightning } from './dataNode/sky/lightning';
import { radar } from './radar';
import { satellite } from './satellite';
import { weatherImages } from './weatherImages';

const ts = Date.UTC(2026, 0, 14, 15);
const frame = {
  radar: '/radar2/composite/2026/01/14/1500',
  satellite: '/satellite/composite/2026-01-14-150000',
};

/**
 * Each call builds the role anew with its own state, so an outage set through one of these
 * functions does not reach the others. An address without a route fails at the destructuring.
 */
function serve(role: Role, now: number) {
  const routes = compileRoutes(role(createContext(() => now)));
  return async (address: string, method = 'GET', json?: unknown) => {
    const { pathname: path, searchParams: query, origin } = new URL(address, 'http://sandbox');
    const { route, params } = matchRoute(routes, method, path.split('/').slice(1))!;
    return (await route({ origin, path, query, params, headers: {}, json: () => json } as SandboxRequest))
      .body;
  };
}

/**
 * Ten minutes on, the revisions of both kinds of frame are in, after 2.5 and 7 minutes, and the
 * radar frame of 15:05 is out as well.
 */
const later = { radar: serve(radar, ts + 600_000), satellite: serve(satellite, ts + 600_000) };

async function decode(png: unknown) {
  const image = await loadImage(png as Buffer);
  const context = createCanvas(image.width, image.height).getContext('2d');
  context.drawImage(image, 0, 0);
  const { data } = context.getImageData(0, 0, image.width, image.height);
  // Four bytes a pixel, red first; the default channel 1 is green.
  return (x: number, y: number, channel = 1) => data[4 * (y * image.width + x) + channel]!;
}

/**
 * Finds the tile of a place and the pixel in it. Longitude 10 at zoom 3 is 4.222 tiles from the
 * left, so tile 4 and column 56.
 */
function locate(lat: number, lon: number, z: number) {
  const [x, y] = [(lon / 360 + 0.5) * 2 ** z, toMercatorY(lat) * 2 ** z];
  const tile = { z, x: Math.floor(x), y: Math.floor(y) };
  return {
    tile,
    path: `${z}/${tile.x}/${tile.y}`,
    column: Math.floor((x % 1) * 256),
    row: Math.floor((y % 1) * 256),
  };
}

/**
 * 900 points, 8 pixels apart, from 12 to 244, so that none lies at the edge of a tile.
 */
const pixels = Array.from(
  { length: 30 * 30 },
  (_, i) => [12 + 8 * (i % 30), 12 + 8 * Math.floor(i / 30)] as const,
);
/**
 * The way back from `locate`: the weather at the centre of a pixel.
 */
const getWeather = ({ z, x, y }: Tile, column: number, row: number) =>
  weatherAt({
    ts,
    lat: toLatitude((y + (row + 0.5) / 256) / 2 ** z),
    lon: ((x + (column + 0.5) / 256) / 2 ** z) * 360 - 180,
  });
/**
 * Throws on an empty list, so a check whose sample turns out empty fails instead of passing
 * unnoticed.
 */
const getMean = (values: number[]) => values.reduce((sum, value) => sum + value) / values.length;

const sites = getRadarSites().map((site) => ({ ...site, ...weatherAt({ ...site, ts }) }));
const findMost = (read: (site: (typeof sites)[number]) => number) =>
  sites.reduce((a, b) => (read(b) > read(a) ? b : a));

// Each row picks the radar where one sort of weather is strongest, and the type code that must
// occur in its tile. For the front, places up to 35 degrees north score 0, which keeps the search
// to the north.
test.each([
  ['a front', findMost(({ rain, showers, lat }) => (lat > 35 ? rain - showers : 0)), 128],
  ['snow', findMost(({ snowfall }) => snowfall), 24],
  ['thunderstorms', findMost(({ lightning }) => lightning), 224],
])(
  'the echoes of %s are on average the rain of the world, and none where it is dry',
  async (_, { lat, lon }, code) => {
    const { tile, path } = locate(lat, lon, 6);
    const echo = await decode(await later.radar(`${frame.radar}/${path}/reflectivity.webp`));
    const type = await decode(await later.radar(`${frame.radar}/${path}/ptype.png`));
    // Blue is 0 where there is current data, and green holds twice the dBZ, so 60 reads as 30 dBZ.
    const seen = pixels
      .filter(([x, y]) => echo(x, y, 2) === 0)
      .map(([x, y]) => ({ rain: getWeather(tile, x, y).rain, dbz: echo(x, y) / 2 }));
    // Turns dBZ back into rain by Z = 200 R^1.6, as dBZ is logarithmic and its plain mean would
    // not be that of the rain. 30 dBZ gives (1000 / 200) ^ 0.625, about 2.7. Zero is taken as dry,
    // since the formula would still give about 0.04.
    const measured = getMean(seen.map(({ dbz }) => (dbz ? (10 ** (dbz / 10) / 200) ** (1 / 1.6) : 0)));
    expect(Math.abs(toDbz(measured) - toDbz(getMean(seen.map(({ rain }) => rain))))).toBeLessThan(2);
    // Faint echoes up to 15 dBZ are allowed over dry ground.
    expect(seen.filter(({ rain, dbz }) => rain === 0 && dbz > 15)).toEqual([]);
    expect(Array.from({ length: 256 ** 2 }, (_, i) => type(i % 256, i >> 8))).toContain(code);
  },
);

test('the flow carries a frame into the next', async () => {
  const { lat, lon } = findMost(({ rain, showers, lat }) => (lat > 35 ? rain - showers : 0));
  const { tile, path } = locate(lat, lon, 7);
  const first = await decode(await later.radar(`${frame.radar}/${path}/reflectivity.webp`));
  const second = await decode(
    await later.radar(`${frame.radar.replace('1500', '1505')}/${path}/reflectivity.webp`),
  );
  // Flow is read two zooms lower, where one tile covers four by four of the echo tiles.
  const flow = await decode(await later.radar(`${frame.radar}/${locate(lat, lon, 5).path}/opticalflow.png`));
  const getError = (strength: number) =>
    getMean(
      pixels.map(([x, y]) => {
        // Place of the pixel in the flow tile: with `tile.x % 4` = 3 and x = 100 it is (768 + 100)
        // >> 2 = 217.
        const [column, row] = [((tile.x % 4) * 256 + x) >> 2, ((tile.y % 4) * 256 + y) >> 2];
        // The upper 256 rows hold the movement east, the lower ones that south. The middle of the
        // byte range means no movement, and with the live quantization of 32 a value of 255 means
        // 16 pixels.
        const [east, south] = [row, row + 256].map((at) =>
          Math.round((strength * (flow(column, at) / 255 - 0.5) * 1024) / 32),
        );
        return Math.abs(second(x + east!, y + south!) - first(x, y));
      }),
    );
  // The full flow must match better than one too weak or too strong, and leave less than 70% of
  // the error of no movement. A wrong sign or scale would fail here.
  expect(getError(1)).toBeLessThan(Math.min(getError(0.6), getError(1.4), 0.7 * getError(0)));
});

test('one radar has old data, one none, and one comes with the revision of a frame', async () => {
  const readState = async (ask: typeof later.radar, lat: number, lon: number) => {
    const { path, column, row } = locate(lat, lon, 5);
    return (await decode(await ask(`${frame.radar}/${path}/reflectivity.webp`)))(column, row, 2);
  };
  // One minute on, the frame is out, after 30 seconds, but not yet revised.
  const early = serve(radar, ts + 60_000);
  // Blue tells the state of the data: 128 is old, 255 is none, and 0 is current. The third place
  // goes from 255 to 0 when the revision comes.
  expect([await readState(early, 64.1, -21.9), await readState(early, 32.7, -16.9)]).toEqual([128, 255]);
  expect([await readState(early, 62, -6.8), await readState(later.radar, 62, -6.8)]).toEqual([255, 0]);
  // The frame of 15:05 lies in the future of this clock, so it must be refused.
  await expect(early(`${frame.radar.replace('1500', '1505')}/5/1/1/ptype.png`)).rejects.toMatchObject({
    status: 404,
  });
});

async function readClouds(ask: typeof later.satellite, path: string) {
  const read = await decode(await ask(`${frame.satellite}/${path}/visir.png`));
  return pixels.map(([x, y]) => {
    // The picture is two squares high. In alternate cells of a checkerboard the upper half is
    // inverted, and in the remaining ones the lower half is.
    const [upper, lower] = [read(x, y), read(x, y + 256)];
    const isFirst = (Math.floor(x / checkerboardCellPx) + Math.floor(y / checkerboardCellPx)) % 2 === 0;
    const [visible, infrared] = isFirst ? [255 - upper, lower] : [upper, 255 - lower];
    // Linear between the two limits: 0 is the warmest and 255 the coldest.
    const kelvin = warmestKelvin + ((coldestKelvin - warmestKelvin) * infrared) / 255;
    // Both halves at 0 stand for no data.
    return { x, y, visible, kelvin, hasData: upper + lower > 0 };
  });
}

test('satellites see the warmth of clear ground, cold tops over rain, no light at night, and nothing in an outage', async () => {
  const { tile, path } = locate(5, 10, 3);
  const seen = (await readClouds(later.satellite, path)).map((one) => ({
    ...one,
    ...getWeather(tile, one.x, one.y),
  }));
  const clear = seen.filter(({ clouds }) => clouds < 0.05);
  const rainy = seen.filter(({ rain }) => rain > 0.5);
  // Without clouds the satellite sees the ground, so its reading must lie near the temperature
  // there, on average within 2 degrees.
  expect(getMean(clear.map(({ kelvin, temperature }) => Math.abs(kelvin - temperature)))).toBeLessThan(2);
  expect(getMean(rainy.map(({ kelvin }) => kelvin))).toBeLessThan(260);
  expect(getMean(rainy.map(({ visible }) => visible))).toBeGreaterThan(
    2 * getMean(clear.map(({ visible }) => visible)),
  );

  // Nine minutes on, the frame is revised and still the newest. Both matter: this place lies in
  // the late sector, and an outage begins with the newest frame.
  const ask = serve(satellite, ts + 540_000);
  const night = locate(10, 160, 4).path;
  // Dark but present: no visible light, yet data in every sampled pixel. After the outage the same
  // tile must have none.
  expect((await readClouds(ask, night)).filter(({ visible, hasData }) => visible || !hasData)).toEqual([]);
  await ask('/outage', 'PUT', ['asia_east']);
  expect((await readClouds(ask, night)).filter(({ hasData }) => hasData)).toEqual([]);
});

test('a strike is the same in its frame, its hour, the hot file and the stream', async () => {
  // The frame with the sensors' pause, which needs a record with an absolute time.
  const frameTs = ts + 7 * frameMs;
  // Thirteen frames after the start, so that the hour asked for is over.
  const afterHour = ts + 13 * frameMs;
  const bytes = (await serve(weatherImages, afterHour)(`/blitz/v3/5mins/${frameTs}`)) as Buffer;
  const hour = (await serve(lightning, afterHour)(`/blitz/v3/60mins/${ts}`)) as Buffer;
  const hot = (await serve(lightning, frameTs + frameMs)('/blitz/v3/hot')) as {
    info: object;
    hotQueue: { values: StrikeRow[] };
  };
  const rows = hot.hotQueue.values;
  expect(hot.info).toEqual({ lastFrame: frameTs });
  expect(rows.length / 300).toSatisfy((perSecond) => perSecond > 2 && perSecond < 10);
  // Six bytes for each strike and five besides.
  expect(bytes.length).toBe(3 + 6 * rows.length + 2);
  // The frame is the one at index 7 of the hour, as `frameTs` lies seven frames after its start.
  expect(bytes.equals(splitHourContainer(hour)[7]!)).toBe(true);
  // Four numbers a strike, with the time as a share of the frame. Putting them into a
  // `Float32Array` rounds them just as the decoded ones are.
  expect(decodeStrikeFrame(bytes)).toEqual(
    Float32Array.from(
      decodeLiveStrikes(rows).flatMap((one) => [
        one.mercatorX,
        one.mercatorY,
        (one.timestamp - frameTs) / frameMs,
        one.intensity,
      ]),
    ),
  );

  // The stream runs on this variable clock, which the fake response below moves on.
  let now = frameTs;
  const answer = await lightning(createContext(() => now))['GET /blitz/v4/sse']!({} as SandboxRequest);
  const message = await new Promise<string>((done) => {
    const response = {
      destroyed: false,
      // The first write finds the clock at the frame's start, so its text is passed over and the
      // clock goes on by 30 seconds. The second write marks the response as destroyed and hands
      // over its text, which must hold the strikes of those 30 seconds.
      write(text: string) {
        response.destroyed = now > frameTs;
        if (response.destroyed) done(text);
        now = frameTs + 30_000;
      },
    };
    answer.stream!(response as unknown as ServerResponse);
  });
  // Strike times count tenths of a second, hence the 100 to reach milliseconds.
  const values = rows.filter(([tenths]) => tenths * 100 < now);
  expect(JSON.parse(message.slice('data: '.length))).toEqual({ values, ts0: now, lastFrame: frameTs });

  // A frame without strikes has no body at all, not an empty one.
  const quietTs = Date.UTC(2026, 0, 14, 3, 5);
  expect(await serve(weatherImages, afterHour)(`/blitz/v3/5mins/${quietTs}`)).toBeUndefined();
});

test('strikes lie in strong echoes, where the world thunders', async () => {
  // Every twentieth strike is enough. Both coordinates are shares of 2 ** 18, and latitude runs
  // evenly, not by Mercator: 131072 is 0 degrees on either axis.
  const places = (await findStrikes(ts))
    .filter((_, index) => index % 20 === 0)
    .map(([, x, y]) => ({ lat: (y / 2 ** 18) * 180 - 90, lon: (x / 2 ** 18) * 360 - 180 }));
  const thundering = places.filter((place) => weatherAt({ ...place, ts }).lightning > 0.05);
  expect(thundering.length / places.length).toBeGreaterThan(0.95);
  const seen: number[] = [];
  for (const { lat, lon } of places) {
    const { path, column, row } = locate(lat, lon, 6);
    const echo = await decode(await later.radar(`${frame.radar}/${path}/reflectivity.webp`));
    // Places with old or missing radar data say nothing about the echo, so they are left out.
    if (echo(column, row, 2) === 0) seen.push(echo(column, row) / 2);
  }
  expect(getMean(seen)).toBeGreaterThan(38);
  expect(seen.filter((dbz) => dbz > 28).length / seen.length).toBeGreaterThan(0.9);
});
