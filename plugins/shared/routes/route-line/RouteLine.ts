import { LineUtil, type PointTSR, type TesseraMap } from '@tessera';
import { OutlinedRenderer } from '../../ui/outlined-renderer/index';
import { GeodesicPolyline, type GeodesicOptions, type Position } from '../geodesic/index';
import { measureLeg } from './measureRoute';
import './routeLine.css';

export interface LegLabels {
  /** Takes the leg's length. */
  getText: (metres: number) => string;
  /** A leg whose ends lie closer on the screen has no label. */
  shortestPx: number;
  /** How far below the line the text stands. */
  offsetPx: number;
}

export interface RouteLineOptions extends Partial<GeodesicOptions> {
  labels?: LegLabels;
  /** Stays whole while the map moves, not only when it rests. */
  continuous?: boolean;
}

const svgNamespace = 'http://www.w3.org/2000/svg';

/** Puts a text on the middle of a ring, along it and never upside down. */
function placeLabel(ring: readonly PointTSR[], shortestPx: number): string | undefined {
  if (ring.length < 9 || ring[0]!.distanceTo(ring.at(-1)!) < shortestPx) return undefined;
  const middle = Math.floor(ring.length / 2);
  const [before, { x, y }, after] = [ring[middle - 4]!, ring[middle]!, ring[middle + 4]!];
  const degrees = Math.round((Math.atan2(before.y - after.y, before.x - after.x) * 180) / Math.PI);
  return `translate(${x} ${y}) rotate(${Math.abs(degrees) > 90 ? degrees - 180 * Math.sign(degrees) : degrees})`;
}

/** The white line of a route through its waypoints. It has a drawing of its own, which leaves the map with it. */
export class RouteLine extends GeodesicPolyline {
  private readonly labels: LegLabels | undefined;
  private readonly labelGroup = document.createElementNS(svgNamespace, 'g');
  private legs: [from: Position, to: Position][] = [];

  constructor({ labels, continuous = false, pane = 'overlayPane', ...options }: RouteLineOptions = {}) {
    super([], {
      weight: 4,
      color: 'white',
      steps: 40,
      wrap: false,
      bubblingMouseEvents: false,
      className: 'distance-rplanner-line',
      renderer: new OutlinedRenderer({ pane, continuous }),
      pane,
      ...options,
    });
    this.labels = labels;
    this.labelGroup.classList.add('segment-labels');
  }

  /** Each leg takes the short way, also across the 180th meridian. */
  setWaypoints(positions: readonly Position[]): this {
    this.legs = [];
    let from = positions[0]!;
    for (const { lat, lng } of positions.slice(1)) {
      const to = { lat, lng: lng + 360 * Math.round((from.lng - lng) / 360) };
      this.legs.push([from, to]);
      from = to;
    }
    return this.setLatLngs(this.legs);
  }

  /** The number, from 0, of the leg that passes nearest to a layer point. */
  findLeg(point: PointTSR): number {
    const distances = this.rings.map((ring) =>
      Math.min(...ring.slice(1).map((end, i) => LineUtil.pointToSegmentDistance(point, ring[i]!, end))),
    );
    return distances.indexOf(Math.min(...distances));
  }

  override onRemove(map: TesseraMap): void {
    super.onRemove(map);
    this._renderer?.removeFrom(map);
  }

  override _project(): void {
    super._project();
    if (this.labels) this.drawLabels(this.labels);
  }

  private drawLabels({ getText, shortestPx, offsetPx }: LegLabels): void {
    const texts = this.rings.flatMap((ring, index) => {
      const transform = placeLabel(ring, shortestPx);
      if (!transform) return [];
      const text = document.createElementNS(svgNamespace, 'text');
      text.setAttribute('transform', transform);
      text.setAttribute('dy', String(offsetPx));
      text.textContent = getText(measureLeg(...this.legs[index]!));
      return [text];
    });
    this.labelGroup.replaceChildren(...texts);
    if (this.labelGroup.parentNode !== this.container) this.container?.append(this.labelGroup);
  }
}
