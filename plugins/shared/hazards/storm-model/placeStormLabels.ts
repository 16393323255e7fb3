import {
  addScaled,
  boxEdgeVector,
  boxesOverlap,
  boxTouchesCircle,
  segmentMeetsBox,
  segmentsCross,
  type Box,
  type Segment,
  type Vector,
} from './boxes';
import { radians } from './geoLon';
import type { TrackLabelKind } from './selectTrackLabels';

/** Sizes in pixels. */
export interface LabelToPlace {
  pathIndex: number;
  width: number;
  height: number;
  iconSize: number;
  type: TrackLabelKind;
}

export interface PlacedLabel {
  /** From the label's point to its centre. */
  cx: number;
  cy: number;
  w: number;
  h: number;
  /** The place of the tooltip in the given list. */
  tooltipIndex: number;
}

/** Degrees from the track's normal, in the order in which they are tried; the south has the mirror image. */
const northernAngles = [0, -30, 30, 180, -150, 150, -60, 60, -120, 120, -90, 90];
const iconGap = 5;
const longestPush = 30;
/** Pixels of track on either side of a point that decide on which side its label stands. */
const trackReach = 200;

/** The area under a bell curve 100 pixels wide, from its middle to a distance, up to a factor. */
function weighUpTo(distance: number): number {
  const square = (distance / 100) ** 2;
  return Math.sqrt(1 - Math.exp((-square * (4 / Math.PI + 0.147 * square)) / (1 + 0.147 * square)));
}

/** The left normal of the track around a point, with near segments counting most. */
function findNormal(track: Segment[], index: number): Vector {
  let sum: Vector = [0, 0];
  const onwards = track.slice(Math.min(index, track.length - 1));
  const backwards = track.slice(0, Math.max(index, 1)).reverse();
  for (const walk of [onwards, backwards]) {
    let walked = 0;
    for (const segment of walk) {
      const [x, y] = addScaled(segment[1], segment[0], -1);
      const length = Math.hypot(x, y);
      if (length < 1e-8) continue;
      const reached = segment === walk.at(-1) ? Math.max(walked + length, trackReach) : walked + length;
      sum = addScaled(sum, [-y, x], (weighUpTo(reached) - weighUpTo(walked)) / length);
      walked = reached;
      if (walked >= trackReach) break;
    }
  }
  const length = Math.hypot(...sum);
  return length ? [sum[0] / length, sum[1] / length] : [-1, 0];
}

function rotate([x, y]: Vector, degrees: number): Vector {
  const [sin, cos] = [Math.sin(degrees * radians), Math.cos(degrees * radians)];
  return [x * cos - y * sin, x * sin + y * cos];
}

/** Moves a box on along a direction until it is clear of another, if a short push does that. */
function pushClear(box: Box, direction: Vector, other: Box | undefined): Box | undefined {
  for (let push = 0; push <= longestPush; push += 2) {
    const pushed = { ...box, centre: addScaled(box.centre, direction, push) };
    if (!other || !boxesOverlap(pushed, other)) return pushed;
  }
  return undefined;
}

/**
 * Finds places beside a track for its labels, clear of the track, its icons and one another; a label without one is
 * left out. `path` is in pixels, newest point first. With y pointing up `hemisphere` is 1 for a northern storm.
 */
export function placeStormLabels(
  path: readonly Vector[],
  labels: readonly LabelToPlace[],
  hemisphere: 0 | 1,
): PlacedLabel[] {
  const side = hemisphere ? 1 : -1;
  const track = path.slice(1).map((to, index): Segment => [path[index]!, to]);
  const icons = labels.map(({ pathIndex }) => path[pathIndex]!);
  const boxes: Box[] = [];
  const connectors: Segment[] = [];

  const isFree = (box: Box, connector: Segment, iconRadius: number) =>
    !boxes.some((other) => boxesOverlap(box, other) || segmentMeetsBox(connector, other)) &&
    !track.some((segment) => segmentMeetsBox(segment, box)) &&
    !icons.some((icon) => boxTouchesCircle(box, icon, iconRadius)) &&
    !connectors.some((other) => segmentsCross(connector, other));

  const findBox = ({ pathIndex, width, height, iconSize }: LabelToPlace): Box | undefined => {
    const point = path[pathIndex]!;
    const normal = addScaled([0, 0], findNormal(track, pathIndex), side);
    const margins = iconSize + 2 * iconGap;
    for (const angle of northernAngles) {
      const direction = rotate(normal, side * angle);
      const centre = addScaled(point, boxEdgeVector([width + margins, height + margins], direction));
      const box = pushClear({ centre, size: [width, height] }, direction, boxes.at(-1));
      if (box && isFree(box, [point, box.centre], iconSize / 2)) return box;
    }
    return undefined;
  };

  const isLatest = (index: number) => Number(labels[index]!.type === 'latest');
  const order = [...labels.keys()].sort((a, b) => isLatest(b) - isLatest(a));
  return order.flatMap((tooltipIndex) => {
    const box = findBox(labels[tooltipIndex]!);
    if (!box) return [];
    const point = icons[tooltipIndex]!;
    boxes.push(box);
    connectors.push([point, box.centre]);
    const [cx, cy] = addScaled(box.centre, point, -1);
    return { cx, cy, w: box.size[0], h: box.size[1], tooltipIndex };
  });
}
