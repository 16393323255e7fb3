/*
 * Draws the strips of humidity, visibility and flight category. The first two are continuous
 * colours painted by drawStrip, whereas the categories are solid blocks that join equal
 * neighbours. The visibility labels are shared: the visibility strip writes them on itself for any
 * distance, and the category strip below its blocks for poor values only.
 */
import { Color, utils } from '@kovraCore';
import { flightRuleColors, rhColorScale } from '../../shared/places/value-box/index';
import { listExtremes } from '../record/extremes';
import type { Values } from '../record/ObservationResponse';
import { completeRowsOnly, forEachSegment, resampleSeries } from '../record/series';
import { drawStrip, loneReportPx, type Chart } from './chart';

const { tsHour } = utils;
const textColor = '#39424f';

/**
 * The keys are metres, the unit in which the labels read the same values.
 */
const visibilityScale = new Color({
  ident: 'visibilityDetail',
  steps: 2048,
  default: [
    [0, 'rgb(251,180,251)'],
    [1600, 'rgb(253,173,255)'],
    [2200, 'rgb(255,175,176)'],
    [5000, 'rgb(255,165,165)'],
    [10_000, 'rgb(179,187,255)'],
    [15_000, 'rgb(169,182,255)'],
    [20_000, 'rgb(179,255,187)'],
    [25_000, 'rgb(5,176,19)'],
    [30_000, 'rgb(125,243,57)'],
    [35_000, 'rgb(7,207,117)'],
    [40_000, 'rgb(13,215,171)'],
    [50_000, 'rgb(172,246,170)'],
    [100_000, 'rgb(255,255,255)'],
  ],
});

export function drawHumidityStrip(chart: Chart, rh: Values, top: number): void {
  const { obsData, segments } = chart.model;
  const means = resampleSeries(obsData.ts, rh, 1.5 * tsHour, segments);
  drawStrip(chart, means, { colors: rhColorScale, top, height: 15 });
}

/**
 * The text changes its unit at 1000: 800 gives '800m' and 1500 gives '1.5k'. The negated value as
 * rank lets the poorest visibility win where labels would touch, as -200 ranks above -5000.
 */
function labelPoorVisibility({ x, model, labels }: Chart, y: number, upToMetres: number, pointer?: 'up') {
  const { ts, values } = completeRowsOnly(model.obsData.ts, model.obsData.visibility ?? []);
  for (const { ts: time, value } of listExtremes(
    ts,
    values,
    (model.oneHourDetail ? 1.2 : 2.5) * tsHour,
    true,
  )) {
    if (value > upToMetres) continue;
    const text = value < 1000 ? `${value}m` : `${value / 1000}k`;
    labels.add({ text, x: x.get(time), y, color: textColor, pointer, rank: -value });
  }
}

export function drawVisibilityStrip(chart: Chart, visibility: Values, top: number): void {
  const series = completeRowsOnly(chart.model.obsData.ts, visibility);
  drawStrip(chart, series, { colors: visibilityScale, top: top + 2, height: 13 });
  // The baseline lies within the strip, and the infinite limit lets every low found be labelled.
  labelPoorVisibility(chart, top + 14, Infinity);
}

/** The flight rules as blocks, the wider ones with their name; below them how far one could see at the worst. */
export function drawFlightCategoryStrip(chart: Chart, category: (string | null)[], top: number): void {
  const { ctx, x, model } = chart;
  const { ts } = model.obsData;
  // A missing category is looked up as 'U', and one without a label in the table leaves its place
  // blank.
  const drawBlock = (letter: string | null | undefined, left: number, right: number) => {
    const rules = flightRuleColors[letter ?? 'U'];
    if (!rules?.label) return;
    ctx.fillStyle = rules.color;
    // Both edges are rounded before the width is taken, so neighbours meet without a seam: 10.4 to
    // 20.6 and 20.6 to 30.2 become 10 to 21 and 21 to 30.
    ctx.fillRect(Math.round(left), top + 2, Math.round(right) - Math.round(left), 11);
    ctx.fillStyle = textColor;
    if (right - left > 30) ctx.fillText(rules.label, left + 3, top + 10.5);
  };
  // Set once for all the block names, before the first is drawn, since drawBlock does not choose a
  // font.
  ctx.font = '8px Verdana, sans-serif';
  // A block covers the time up to its report, and is drawn once the next category differs or the
  // stretch ends. For V, V, M the first block runs from report 0 to 1 and the second from 1 to 2.
  // A lone report has no such span and gets a fixed width.
  forEachSegment(model.segments, ts, (first, last) => {
    let left = x.get(ts[first]!);
    if (first === last) drawBlock(category[first], left - loneReportPx / 2, left + loneReportPx / 2);
    for (let i = first + 1; i <= last; i++) {
      if (i < last && category[i + 1] === category[i]) continue;
      drawBlock(category[i], left, x.get(ts[i]!));
      left = x.get(ts[i]!);
    }
  });
  // The triangles point up at the blocks from below, and only for 9000 metres or less.
  labelPoorVisibility(chart, top + 24, 9000, 'up');
}
