/*
 * Draws the ground along the route as one path, first stroked as an outline, then closed along
 * `groundY` and filled.
 */
import { convolute, normaliseKernel } from '../../model/elevationRecord';
import type { Chart } from '../createChart';

const marginStepPx = 3;
const edgeKernel = normaliseKernel([0.05, 0.2, 0.5, 0.2, 0.05]);

export function paintTerrain(
  ctx: CanvasRenderingContext2D,
  { elevation, route, rpX, rpY, w, groundY, view }: Chart,
): void {
  if (!elevation) return;
  const { distances, elevations, elevationsGraph, max } = elevation;
  // Before the start and behind the end the ground goes on mirrored.
  const steps = Math.ceil(rpX.get(0) / marginStepPx);
  // `reverse` works in place, so callers hand over a slice and leave the record's own heights as
  // they are.
  const mirror = (heights: number[]) => convolute(heights.reverse(), edgeKernel);
  const endX = rpX.get(route.totalDistance);

  ctx.beginPath();
  // The sample nearest the start comes last. With the start at 20 px there are 7 steps, from -3 to
  // 15 px.
  mirror(elevations.slice(0, steps)).forEach((m, i) => ctx.lineTo((i - 1) * marginStepPx, rpY.get(m)));
  elevationsGraph.forEach((m, i) => ctx.lineTo(rpX.get(distances[i]!), rpY.get(m)));
  mirror(elevations.slice(-steps)).forEach((m, i) => ctx.lineTo(endX + (i + 1) * marginStepPx, rpY.get(m)));
  ctx.strokeStyle = 'rgb(136, 136, 136)';
  ctx.lineWidth = view === 'elevation' ? 1.5 : 2;
  ctx.stroke();

  const isAlone = view === 'elevation';
  const gradient = ctx.createLinearGradient(0, isAlone ? rpY.get(max) : 0, 0, groundY);
  gradient.addColorStop(0, isAlone ? 'rgba(136, 136, 136, 0.4)' : '#eed599');
  gradient.addColorStop(1, isAlone ? 'rgba(136, 136, 136, 0.1)' : '#fbf4e6');
  // Added only after the stroke, so that the sides and the bottom get no outline.
  ctx.lineTo(w, groundY);
  ctx.lineTo(0, groundY);
  ctx.fillStyle = gradient;
  ctx.fill();
}
