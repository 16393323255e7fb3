import { location, map, picker, plugins, rootScope, type LatLon } from '@kovraCore';
import { LatLng, Marker } from '@tessera';
import {
  createWaypointIcon,
  measureRoute,
  RouteLine,
  thinOutNumbers,
} from '../shared/routes/route-line/index';
import { writeRouteString } from '../shared/routes/route-text/index';
import { fitMap } from '../shared/ui/fit-map/index';

/** Where the picker's dot is on the screen. Desktops have no picker that would know. */
function findPen(): { x: number; y: number } {
  if (rootScope.isMobileOrTablet) return picker.pickerDot.getDotPosition();
  const { x, y } = map.map.getSize();
  return { x: x / 2, y: 0.35 * y };
}

type ScreenPoint = ReturnType<typeof findPen>;

const locate = (point: ScreenPoint) => map.map.containerPointToLatLng(point);

/** Less is no drawing: the map may shift by a pixel as its size changes. */
const leastMovePx = 2;

function isUnder(pen: ScreenPoint, position: LatLng): boolean {
  const { x, y } = map.map.latLngToContainerPoint(position);
  return Math.hypot(pen.x - x, pen.y - y) < leastMovePx;
}

/** A path that is drawn by moving the map under the dot. */
class Measurement {
  /** While the pen is down the last one follows it. */
  positions = $state.raw<LatLng[]>([]);
  tracking = $state(false);
  /** The pen has not moved since it set a waypoint. */
  addDisabled = $state(false);
  /** The waypoints that count: not the moving end while it still lies on the one before. */
  private readonly settled = $derived(this.addDisabled ? this.positions.slice(0, -1) : this.positions);
  readonly route = $derived(measureRoute(this.settled.map((position) => ({ position }))));

  private readonly line = new RouteLine({ steps: 20, continuous: true });
  private readonly markers: Marker[] = [];
  private isOpen = false;
  /** The pen stands still while the map moves, and asking the page for it in each frame would be slow. */
  private pen: ScreenPoint | undefined;

  /** One point, or the pen without any, starts a path; more are a finished one. */
  open(points: readonly LatLon[]): void {
    const isMapLed = plugins.distance.claimMap();
    if (!this.isOpen) {
      this.line.addTo(map.map);
      map.map
        .on('movestart resize', this.forgetPen)
        .on('move', this.followMap)
        .on('zoomend', this.thinOutNumbers);
    }
    this.isOpen = true;
    const positions = points.map(({ lat, lon }) => new LatLng(lat, lon));
    if (positions.length < 2) return this.startAt(positions[0] ?? locate(findPen()));
    this.addDisabled = false;
    this.positions = positions;
    this.finish(isMapLed);
  }

  close(): void {
    this.isOpen = false;
    map.map
      .off('movestart resize', this.forgetPen)
      .off('move', this.followMap)
      .off('zoomend', this.thinOutNumbers);
    this.line.removeFrom(map.map);
    for (const marker of this.markers.splice(0)) marker.remove();
  }

  addWaypoint(): void {
    if (!this.positions.length) return this.startAt(locate(findPen()));
    this.addDisabled = true;
    this.show([...this.positions, this.positions.at(-1)!]);
  }

  /** The last one that is fixed. */
  removeLast(): void {
    this.addDisabled = false;
    this.show([...this.positions.slice(0, -2), this.positions.at(-1)!]);
  }

  finish(isMapLed = true): void {
    const { settled } = this;
    this.tracking = this.addDisabled = false;
    this.show(settled);
    if (isMapLed) fitMap(this.line.getBounds(), { top: findPen().y, bottom: 130, side: 80 });
    this.thinOutNumbers();
  }

  /** Brings the path's end under the pen, which takes it up again. */
  edit(): void {
    const { x, y } = findPen();
    const end = map.map.latLngToContainerPoint(
      this.line.getLatLngs().flat().at(-1) ?? this.positions.at(-1)!,
    );
    map.map.panBy([end.x - x, end.y - y], { animate: false });
    this.tracking = true;
  }

  /** The pen stays, for the next path. */
  reset(): void {
    this.tracking = true;
    this.addDisabled = false;
    this.show([]);
  }

  /** The path as the text of a route. */
  write(decimals: number): string {
    return writeRouteString(
      this.route.points.map(({ point }) => point),
      decimals,
    );
  }

  private startAt(position: LatLng): void {
    this.tracking = this.addDisabled = true;
    this.show([position, position]);
  }

  private readonly thinOutNumbers = () => thinOutNumbers(this.markers);

  private readonly forgetPen = () => (this.pen = undefined);

  private readonly followMap = () => {
    const end = this.positions.at(-1);
    if (!this.tracking || !end) return void this.line.redraw();
    const pen = (this.pen ??= findPen());
    const position = locate(pen);
    // The map also tells of moves that end where they began.
    if (position.equals(end) || (this.addDisabled && isUnder(pen, end))) return void this.line.redraw();
    this.addDisabled = false;
    this.show([...this.positions.slice(0, -1), position]);
  };

  private show(positions: LatLng[]): void {
    this.positions = positions;
    for (const marker of this.markers.splice(positions.length)) marker.remove();
    positions.forEach((position, index) => {
      const marker = (this.markers[index] ??= new Marker(position, {
        icon: createWaypointIcon(index + 1),
        interactive: false,
        keyboard: false,
      }).addTo(map.map));
      if (marker.getLatLng() !== position) marker.setLatLng(position);
    });
    this.line.setWaypoints(positions);
    location.setUrl('distance', { coords: this.route.totalDistance ? this.write(2) : null });
  }
}

export const measurement = new Measurement();
