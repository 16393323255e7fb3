/*
 * Picks a painter by the chart's view and lets it draw on a canvas sized for the columns. Later
 * layers cover earlier ones, so the order of calls within each painter matters. Bands come from
 * `placeRows`, cross-sections from the pressure levels of the view.
 */
import { ImageMaker, SmoothCurveRenderer } from '../../../shared/forecast/image-renderers/index';
import type { FlyingView } from '../../model/views';
import { placeRows } from '../chartRows';
import { flightLevels, getLevelY, type Chart } from '../createChart';
import { readFreezingAltitudes } from '../hazards';
import { paintClouds } from './paintClouds';
import { paintTerrain } from './paintTerrain';
import { paintWindBarbs } from './paintWindBarbs';
import { RouteAirgramRenderer } from './RouteAirgramRenderer';

export const freezingColor = '#4d9ab3';

function paintRows({ ctx }: ImageMaker, chart: Chart): void {
  // Rows without `paint` are skipped; they still take up their height.
  for (const row of placeRows(chart)) row.paint?.(ctx, chart, row);
}

function paintCrossSection({ ctx }: ImageMaker, chart: Chart, view: FlyingView): void {
  paintClouds(ctx, chart, flightLevels[view], view === 'ifr');
  // Comes after the clouds, which are drawn down to sea level and would otherwise lie over the
  // mountains.
  paintTerrain(ctx, chart);
  for (const level of flightLevels[view]) {
    paintWindBarbs(ctx, chart, level, getLevelY(chart, level), 'rgba(136, 136, 136, 0.3)');
  }
}

/** A curve for each run of columns with a level: a line through a gap would tell of frost where nothing is known. */
function paintFreezingLevel(canvas: ImageMaker, chart: Chart): void {
  const { ctx } = canvas;
  const { tdWidth, groundY } = chart;
  const altitudes = readFreezingAltitudes(chart);
  for (let start = 0, end: number; start < altitudes.length; start = end + 1) {
    // With nulls in columns 3 to 5 of ten, the runs are 0 to 3 and 6 to 10, the end excluded; the
    // passes that start on a null are skipped.
    end = altitudes.indexOf(null, start);
    if (end < 0) end = altitudes.length;
    if (start === end) continue;
    const curve = Object.assign(new SmoothCurveRenderer(canvas), {
      bottomWhitten: false,
      strokeStyle: freezingColor,
    });
    ctx.save();
    // The curve counts its columns from 0, so the origin moves to the first column of the run.
    ctx.translate(start * tdWidth, 0);
    ctx.beginPath();
    ctx.rect(0, 0, (end - start) * tdWidth, groundY);
    // Keeps the curve out of the neighbouring gap.
    ctx.clip();
    // The viewport reaches from the sea to the altitude at the chart's top edge.
    curve.setHeight(groundY).setViewport(0, chart.rpY.invert(0)).render(altitudes.slice(start, end));
    ctx.restore();
  }
}

function paintVfr(canvas: ImageMaker, chart: Chart): void {
  paintCrossSection(canvas, chart, 'vfr');
  paintFreezingLevel(canvas, chart);
  paintRows(canvas, chart);
}

const painters: Record<Chart['view'], (canvas: ImageMaker, chart: Chart) => void> = {
  elevation: ({ ctx }, chart) => paintTerrain(ctx, chart),
  boat: paintRows,
  vfr: paintVfr,
  ifr: (canvas, chart) => paintCrossSection(canvas, chart, 'ifr'),
  airgram: (canvas, chart) => new RouteAirgramRenderer(canvas, chart).paint(),
};

/** Sizes the canvas and paints the areas of the chart, from the back to the front. Texts and signs lie over it. */
export function paintChart(element: HTMLCanvasElement, chart: Chart): void {
  painters[chart.view](new ImageMaker(element, chart.columns, chart.tdWidth, chart.h), chart);
}
