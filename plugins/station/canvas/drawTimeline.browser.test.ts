/*
 * Paints real records onto a browser canvas and reads the pixels back. The tests check that flat
 * series and single reports leave ink, that gaps stay empty, that clean air lies low, and that
 * labels give way to each other and ignore the text direction. Timeline tests put a fresh label
 * collection into the chart; paint writes only the one it made itself, so no text is counted as
 * ink.
 */
import { utils } from '@kovraCore';
import { expect, test } from 'vitest';
import type { ObsData, ObservationResponse } from '../record/ObservationResponse';
import { makeRecord } from '../record/testRecord';
import { buildStationViewModel, type ViewOptions } from '../record/viewModel';
import { paint, type Chart } from './chart';
import { drawMiniGraph } from './drawMiniGraph';
import { drawTimeline } from './drawTimeline';
import { Labels } from './Labels';

const { tsHour, canvasRatio } = utils;

/** Yields a function that names the rows with any ink at an hour. */
function draw(record: ObservationResponse, options?: ViewOptions) {
  // The mini graph is painted first on the same canvas. The second paint sets the size again,
  // which clears it, so only the timeline's ink is probed.
  const model = buildStationViewModel(record, options);
  const canvas = document.createElement('canvas');
  paint(canvas, { ...model, height: 80 }, model, drawMiniGraph);
  paint(canvas, model, model, (chart) => drawTimeline({ ...chart, labels: new Labels() }, []));
  const ctx = canvas.getContext('2d')!;
  return (hour: number) =>
    model.rows
      .filter(({ top, height }) => {
        // The probe is one device pixel wide and starts 2 px below the top of the row, so that ink
        // on its upper edge does not count.
        const [left, from] = [model.x.get(hour * tsHour) * canvasRatio, (top + 2) * canvasRatio];
        return ctx.getImageData(left, from, 1, (height - 2) * canvasRatio).data.some(Boolean);
      })
      .map(({ key }) => key)
      .join(' ');
}

/**
 * These are the awkward values: temperature equals dew point, which would leave an area without
 * thickness, and the wind is 0, which must still be painted.
 */
const steady = { temp: 280, dewPoint: 280, wind: 0, gust: 0, pressure: 101_300, rh: 100, category: 'V' };
/**
 * Spreads each value over all times: three times and { wind: 0 } give wind [0, 0, 0].
 */
const repeat = (ts: number[], values: object) =>
  ({
    ts,
    ...Object.fromEntries(Object.entries(values).map(([key, value]) => [key, ts.map(() => value)])),
  }) as ObsData;

test.each([
  ['pws', steady, 'basic', 'temp wind pressure rh category'],
  ['pws', steady, 'wind', 'extendedWind compressedTemp pressure rh category'],
  ['pws', steady, 'compare', 'temp wind'],
  ['airq', { pm25: 3, pm25_aqi: 12 }, 'basic', 'aqi pm25'],
] as const)('%s, case %#: flat series and lone reports show, gaps stay empty', (type, values, view, rows) => {
  // Reports come every ten minutes from hour 0 to 20. The filter keeps hours 0 to 6, a lone one at
  // 10, and 14 to 20.
  const times = Array.from({ length: 121 }, (_, i) => (i * tsHour) / 6);
  const ts = times.filter((time) => time <= 6 * tsHour || time === 10 * tsHour || time >= 14 * tsHour);
  const segments = [
    { start: 0, end: 6 * tsHour },
    { start: 10 * tsHour, end: 10 * tsHour },
    { start: 14 * tsHour, end: 20 * tsHour },
  ];
  const inkAt = draw({ ...makeRecord(repeat(ts, values), type), segments }, { view });
  // Hours 3, 10 and 17 lie in or on the observed stretches; 6.5 and 13.5 fall into the gaps, and
  // 21 is past the last report.
  expect([3, 6.5, 10, 13.5, 17, 21].map(inkAt)).toEqual([rows, '', rows, '', rows, '']);

  // A record of one single report must show all its rows as well.
  expect(draw(makeRecord(repeat([12 * tsHour], values), type), { view })(12)).toBe(rows);
  // With every value null the rows have to stay without ink, even where there are reports.
  const nulls = Object.fromEntries(Object.keys(values).map((key) => [key, null]));
  expect(draw(makeRecord(repeat(ts, nulls), type), { view })(3)).toBe('');
});

test('clean hours stand at the bottom of the curve, between bad ones too', () => {
  const ts = Array.from({ length: 121 }, (_, i) => (i * tsHour) / 6);
  // The index is 0 between hours 6 and 14 and 150 on both sides.
  const indices = ts.map((time) => (time > 6 * tsHour && time < 14 * tsHour ? 0 : 150));
  const model = buildStationViewModel(makeRecord({ ts, pm25: indices, pm25_aqi: indices }, 'airq'));
  const rowTop = model.rows.find(({ key }) => key === 'aqi')!.top;
  const drawings = [
    (chart: Chart) => drawTimeline({ ...chart, labels: new Labels() }, []),
    (chart: Chart) => drawMiniGraph({ ...chart, labels: new Labels() }),
  ];
  for (const drawing of drawings) {
    const canvas = document.createElement('canvas');
    paint(canvas, model, model, drawing);
    // Each pixel has four bytes, the fourth being its opacity, so this counts the inked pixels of
    // one column over 60 CSS px.
    const countInk = (hour: number) =>
      canvas
        .getContext('2d')!
        .getImageData(model.x.get(hour * tsHour) * canvasRatio, rowTop * canvasRatio, 1, 60 * canvasRatio)
        .data.filter((alpha, i) => i % 4 === 3 && alpha).length;
    // On a domain from -2 to 150 an index of 0 stands at about 1 percent of the height. A curve
    // that bridged the zeros at the height of 150 would leave as much ink at hour 10 as at hour 3.
    expect(countInk(10)).toBeLessThan(countInk(3) / 4);
  }
});

test('of labels that would touch only the one of the highest rank is written', () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 30 });
  const ctx = canvas.getContext('2d')!;
  const labels = new Labels();
  // The first two centres are 30 px apart, too close for their texts, so rank 2 wins. The third
  // has no rank but stands clear.
  labels.add({ text: 'Gust: 20kt', x: 50, y: 20, color: '#f00', rank: 1 });
  labels.add({ text: 'Gust: 30kt', x: 80, y: 20, color: '#00f', rank: 2 });
  labels.add({ text: 'Gust: 10kt', x: 200, y: 20, color: '#0f0' });
  labels.draw(ctx, 300);
  const { data } = ctx.getImageData(0, 0, 300, 30);
  // A channel has ink where it exceeds the next one, blue being followed by red, by more than 100.
  // Grey and white pixels, with equal channels, do not count.
  const hasInk = (channel: number) =>
    data.some((value, i) => i % 4 === channel && value - data[i - channel + ((channel + 1) % 3)]! > 100);
  expect([0, 1, 2].map(hasInk)).toEqual([false, true, true]);
});

test('an Arabic label keeps its value and the unit together', () => {
  const write = (direction: CanvasDirection) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 100, height: 30 });
    const ctx = canvas.getContext('2d')!;
    ctx.direction = direction;
    const labels = new Labels();
    labels.add({ text: 'هبّة: 47kt', x: 50, y: 20, color: '#f00' });
    labels.draw(ctx, 100);
    return canvas.toDataURL();
  };
  // Equal images show that the direction set on the context changes neither the place nor the
  // order of the text.
  expect(write('ltr')).toBe(write('rtl'));
});
