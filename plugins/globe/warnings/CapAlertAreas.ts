import { askPatiently, Calendar, store, utils, whenOld } from '@kovraCore';
import {
  type CapAlertFeature,
  type CapSeverity,
  capSeverityColors,
  capSeverityName,
  capSeverityOrder,
  getCapAlertTile,
  tileExtent,
  todayMidnight,
  warningsNow,
} from '../../shared/hazards/cap-utils/index';
import { parseColor } from '../../shared/hazards/storm-model/index';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { type Area, createAreaMesh, drawAreas } from '../polygons/areas';
import { listWorldTiles, type TileCoords } from '../zoom/tileCoords';
import { TileTree } from '../zoom/TileTree';

/** When warnings end, in the order of drawing: today's lie on top. */
const days = ['later', 'tomm', 'today'] as const;
type Day = (typeof days)[number];

const worldTiles = listWorldTiles(4);
/** In units of a tile. */
const maxEdge = 800;

export function getDay(end: number): Day {
  // Rounded, since a day on which the clocks change is not 24 hours long.
  const daysAhead = Math.round((Calendar.getMidnight(end).getTime() - todayMidnight()) / utils.tsDay);
  return daysAhead < 1 ? 'today' : daysAhead < 2 ? 'tomm' : 'later';
}

/** The areas of the warnings that end on that day, the gravest last. */
function listAreas({ z, x, y }: TileCoords, features: CapAlertFeature[], day: Day): Area[] {
  const toPlace: Area['toPlace'] = ([east, south]) => ({
    lon: utils.unitXToLonDeg((x + east / tileExtent) / 2 ** z),
    lat: utils.unitYToLatDeg((y + south / tileExtent) / 2 ** z),
  });
  const getRank = ({ tags }: CapAlertFeature) => capSeverityOrder[tags.severity as CapSeverity];
  return features
    .filter(
      ({ tags }) => capSeverityName(tags.severity) && tags.end >= warningsNow() && getDay(tags.end) === day,
    )
    .sort((a, b) => getRank(a) - getRank(b))
    .flatMap((feature) => {
      const color = parseColor(capSeverityColors(feature.tags.severity).map, 'RGBA256');
      return feature.type === 3 ? { rings: feature.geometry, maxEdge, toPlace, color } : [];
    });
}

/** The areas of the official warnings of the whole Earth. Each tile shows when it comes. */
export class CapAlertAreas {
  private readonly tree: TileTree<Map<Day, GlobeMesh>>;
  private askedAt = 0;
  private readonly stopRenewing = whenOld(
    'warnings',
    () => this.askedAt,
    () => {
      if (!this.tree.tilesInView.length) return;
      this.askedAt = Date.now();
      this.tree.renew();
    },
  );

  constructor(private readonly renderer: GlobeRenderer) {
    this.tree = new TileTree({
      async load(tile, signal) {
        const answer = await askPatiently(() => getCapAlertTile(tile, 0, signal), signal).catch(() => null);
        if (!answer || signal.aborted) return undefined;
        return new Map(
          days.map((day) => [day, createAreaMesh(renderer, listAreas(tile, answer.features, day))]),
        );
      },
      release: (meshes) => meshes.forEach((mesh) => mesh.release()),
      onChange: renderer.requestFrame,
    });
  }

  get isLoading(): boolean {
    return !this.tree.isSettled;
  }

  /** In every frame. It holds tiles only while it is shown. */
  update(isShown: boolean): void {
    const { tree } = this;
    if (isShown !== tree.tilesInView.length > 0) {
      tree.setView(isShown ? worldTiles : []);
      this.askedAt = Date.now();
    }
    tree.loadDueTiles();
  }

  render(alpha: number): void {
    const display = store.get('capDisplay');
    const shownDays = days.filter((day) => display === 'all' || display === day);
    const meshes = shownDays.flatMap((day) =>
      worldTiles.flatMap((tile) => this.tree.getValue(tile)?.get(day) ?? []),
    );
    drawAreas(this.renderer, meshes, alpha);
  }

  release(): void {
    this.stopRenewing();
    this.tree.clear();
  }
}
