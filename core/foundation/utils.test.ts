/*
 * Pins down the helpers reached through `utils`, from position codes and name search to timing and
 * error reports. Tables of inputs with their expected results cover the edges: the antimeridian,
 * split emoji, malformed queries, NaN. The tests share no data, but some replace the clock or
 * `console.error`, so the hook after each test has to put both back.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import * as utils from './utils';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('positions', () => {
  test.each([
    [50, 14, 'e2vagyv'],
    [50.0871, 14.4213, 'e2Dagzd'],
    [-90, -180, 'bab'],
    [90, 180, 'gbbalbb'],
  ])('%d, %d is written %s', (lat, lon, code) => {
    expect(utils.latLon2str({ lat, lon })).toBe(code);
    const back = utils.str2latLon(code);
    // A code keeps hundredths of a degree, so reading it back may lose up to 0.01; the extra
    // 0.0001 leaves room for floating-point error.
    expect(lat - back.lat).toBeLessThan(0.0101);
    expect(lon - back.lon).toBeLessThan(0.0101);
  });

  test('a position that was read from an address is written as it stood there', () => {
    // 18,001 steps of 0.01 degrees run from pole to pole. Longitude advances two steps at a time
    // to cover its 360 degrees in the same number of codes.
    const codes = Array.from(
      { length: 18_001 },
      (_, step) => `${utils.num2char(step)}a${utils.num2char(2 * step)}`,
    );
    // Collects the codes that change on the round trip, so a failure lists them. A rounding error
    // that moved even one value to a neighbouring step would show here.
    expect(codes.filter((code) => utils.latLon2str(utils.str2latLon(code)) !== code)).toEqual([]);
  });

  test('an unwrapped position is written as the same place of the world', () => {
    expect(utils.latLon2str({ lat: 50, lon: 374 })).toBe('e2vagyv');
    expect(utils.latLon2str({ lat: 50, lon: -346 })).toBe('e2vagyv');
  });

  // The limit lies between 0.009 and 0.011 degrees and holds across the antimeridian: 179.996 and
  // -179.997 are 359.993 apart as numbers but 0.007 on the globe. One side may be given as
  // strings.
  test.each([
    [14.42, '14.429', true],
    [14.42, '14.431', false],
    [179.996, -179.997, true],
    [-180, 180, true],
    [-180.004, 179.999, true],
    [179.99, -179.99, false],
  ])('longitudes %d and %s are near: %s', (a, b, expected) => {
    expect(utils.isNear({ lat: -16.8, lon: a }, { lat: '-16.8', lon: b })).toBe(expected);
  });

  test('Mercator units and degrees convert both ways', () => {
    // Mercator units grow southwards from 0 with the equator at 0.5: for 45 degrees, 0.5 - ln(1 +
    // √2) / 2π = 0.359725.
    expect(utils.latDegToYUnit(45)).toBeCloseTo(0.359725, 6);
    for (const lat of [-60, 0, 75]) expect(utils.unitYToLatDeg(utils.latDegToYUnit(lat))).toBeCloseTo(lat, 6);
    expect(utils.unitXToLonDeg(utils.lonDegToXUnit(-120))).toBeCloseTo(-120, 9);
    // Zoom 2 has 2 ** 2 = 4 columns, so column -1 is column 3; the row stays as it is.
    expect(utils.wrapCoords({ x: -1, y: 1, z: 2 })).toEqual({ x: 3, y: 1, z: 2 });
  });
});

test('directions are where the flow comes from', () => {
  expect(utils.vec2dir(0, -1, 10)).toBe(360);
  expect(utils.vec2dir(0, 1, 10)).toBe(180);
  // atan2(3, 4) is about 36.87 degrees; adding 180 gives 216.87, which rounds down to 210 in steps
  // of 10.
  expect(utils.wind2obj([3, 4])).toEqual({ wind: 5, dir: 210 });
  expect(utils.windDir2html({ dir: 90, wind: 1 })).toContain('rotate(90deg)');
  expect(utils.windDir2html({ dir: undefined, wind: 1 })).toBe('');
});

// Stripping accents alone is not enough: ł and ı have no decomposition, and lower-casing ΚΟΣ ends
// it in ς while Κοσμάς has σ there. The last row keeps different syllables apart, which a folding
// that dropped them would match as empty texts.
test.each([
  ['zurich ', 'Zürich', true],
  ['lodz', 'Łódź', true],
  ['Diyarbakir', 'Diyarbakır', true],
  ['ısparta', 'Isparta', true],
  ['INTERLAKEN', 'Interlaken', true],
  ['αθηνα', 'Αθήνα', true],
  ['ΚΟΣ', 'Άγιος Κοσμάς', true],
  ['朝阳', '北京市朝阳区', true],
  ['가', '나', false],
])('typing "%s" finds %s: %s', (typed, name, isFound) => {
  expect(utils.isPartOfName(typed, name)).toBe(isFound);
});

// An emoji takes two UTF-16 units, so the second one sits at 3 and 4. An end of 4 or a start of -5
// falls between its halves, and the whole emoji is left out.
test.each([
  [0, 3, '🌊a'],
  [0, 4, '🌊a'],
  [-5, undefined, '.gpx'],
  [-6, undefined, '🌊.gpx'],
])('a text is cut from %s to %s without half an emoji', (start, end, part) => {
  expect(utils.sliceText('🌊a🌊.gpx', start, end)).toBe(part);
});

test.each([
  [15, false, 2],
  [14, false, 1],
  [10, false, 1],
  [25, false, undefined],
  [25, true, 2],
  [-5, true, 0],
  [NaN, true, undefined],
])('the index nearest to %d (clamped: %s) is %s', (value, isClamped, index) => {
  expect(utils.findNearestIndex([0, 10, 20], value, isClamped)).toBe(index);
});

// The range runs downwards here: 20 maps to -100 and is clipped to 0, and 200 inverts to -10 and
// is clipped to 0 as well.
test('scales clip to their ends, whatever their order', () => {
  const linear = utils.scaleLinear({ domain: [0, 10], range: [100, 0], clip: true });
  expect([linear.get(5), linear.get(20), linear.invert(200)]).toEqual([50, 0, 0]);
  const exponential = utils.scaleExponential({ domain: [0, 2], range: [1, 100] });
  expect(exponential.get(1)).toBeCloseTo(10);
  expect(exponential.invert(10)).toBeCloseTo(1);
});

describe('texts', () => {
  test('a template drops what it has no value for', () => {
    expect(utils.template('{{ A }}-{B}-{C}', { A: 1, B: 'x' })).toBe('1-x-');
    // Every object inherits `constructor`, so this fails if the lookup reaches beyond the object's
    // own values.
    expect(utils.template('{constructor}', {})).toBe('');
    expect(utils.template(undefined)).toBe('');
  });

  test('values in markup show as written', () => {
    const text = '<b>{{user}}</b>';
    expect(utils.templateHtml(text, { user: '<img src=x onerror="a()">' })).toBe(
      '<b>&lt;img src=x onerror=&quot;a()&quot;&gt;</b>',
    );
  });

  // A plain response body takes precedence over the error's own message, but a body that is an
  // HTML page gives way to it.
  test.each([
    [new utils.HttpError(404, 'Not Found', 'gone'), 'gone'],
    [new utils.HttpError(502, 'Request failed', '\n<html><h1>Bad gateway</h1></html>'), 'Request failed'],
    [new Error('broken'), 'broken'],
    [{ message: 'told' }, 'told'],
    [{ code: 3 }, '{"code":3}'],
    [undefined, 'Unknown error'],
  ])('the message of %j is %s', (error, message) => {
    expect(utils.getErrorMessage(error)).toBe(message);
  });
});

describe('URLs', () => {
  // A leading language and a segment starting with a hyphen are both removed from the path. The
  // overlay is the last word of that segment, up to a comma; `add` in that place yields none.
  test.each([
    ['/de/station/x', '/station/x', null],
    ['/zh-TW', '/', null],
    ['/-Wind-map-wind', '/', 'wind'],
    ['/de/-Rain-thunder-rain,more', '/', 'rain'],
    ['/-Show-add/menu', '/menu', null],
    ['/station/x', '/station/x', null],
  ])('%s leads to %s with the overlay %s', (path, purl, overlay) => {
    expect(utils.parseSeoUrl(path)).toEqual({ purl, overlay });
  });

  test('queries are written sorted and read decoded', () => {
    expect(utils.qs({ b: 2, a: 1, c: undefined })).toBe('a=1&b=2');
    expect(utils.addQs('/x?y=1', 'a=1')).toBe('/x?y=1&a=1');
    expect(utils.joinPath('/a/', 'b')).toBe('/a/b');
    // `%E0%A4%A` is an incomplete sequence on which decodeURIComponent throws; only that entry is
    // lost, and the others are still read.
    expect(utils.parseQueryString('?a=%20b&bad=%E0%A4%A&c')).toEqual({ a: ' b', c: '' });
    expect(utils.parseQueryString('wind,50')).toBeUndefined();
  });
});

test('clone copies deeply, or only the named fields', () => {
  const value = { at: new Date(5), list: [{ a: 1 }], none: null };
  const copy = utils.clone(value);
  expect(copy).toEqual(value);
  expect(copy.list[0]).not.toBe(value.list[0]);
  const partial = utils.clone(value, ['at']);
  // With a list of fields, those not named are still present but shared with the original, so
  // changing them changes both.
  expect(partial.list).toBe(value.list);
  expect(partial.at).not.toBe(value.at);
});

test('throttle runs at once, then once a window with the latest arguments', () => {
  // Has to come before the first reading of the clock, since the fake timers also replace `Date`.
  vi.useFakeTimers();
  const calls: [number, string][] = [];
  const startedAt = Date.now();
  const throttled = utils.throttle((text: string) => calls.push([Date.now() - startedAt, text]), 100);
  throttled('a');
  vi.advanceTimersByTime(10);
  throttled('b');
  vi.advanceTimersByTime(40);
  throttled('c');
  vi.advanceTimersByTime(500);
  throttled('d');
  // `b` and `c` arrive at 10 and 50 ms, within the first window, so only `c` runs when it ends at
  // 100. By 550 the next window is over too, and `d` runs at once.
  expect(calls).toEqual([
    [0, 'a'],
    [100, 'c'],
    [550, 'd'],
  ]);
});

test('a failed optional step is logged with its status and yields the fallback', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Yields a function, so the rejection arises only once `bestEffort` calls it.
  const fail = (status: number) => () => Promise.reject(new utils.HttpError(status, 'x'));
  expect(await utils.bestEffort('tag', fail(404), 'fallback', 'Unable to load')).toBe('fallback');
  await utils.bestEffort('tag', fail(0), null, 'Unable to load');
  // The message is the second argument logged; status 0 adds no HTTP suffix.
  expect(logged.mock.calls.map(([, message]) => message as string)).toEqual([
    'Unable to load HTTP: 404',
    'Unable to load',
  ]);
});
