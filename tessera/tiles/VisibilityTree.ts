import { getCameraView, type EngineCamera } from '../engine';
import { isFullyVisible, isParentOfWanted, isWanted, TileCoverageState as State } from './TileCoverageState';
import {
  compareTileCoords,
  getChildCoords,
  getSlotBelow,
  getWorldCopy,
  withKey,
  wrappedCoords,
  type KeyedTileCoords,
  type TileChildren,
  type TileCoords,
  type TileRectangle,
} from './tileCoords';

export interface CoveringOptions {
  /** Page pixels; 256 unless given. */
  tileSize?: number;
  minzoom?: number;
  /** The camera's highest zoom unless given. */
  maxzoom?: number;
  /** Takes the nearest level and not the next lower one. */
  roundZoom?: boolean;
  forceConstantZoom?: boolean;
  reparseOverscaled?: boolean;
  calculateTileZoom?: (...distances: number[]) => number;
}

export interface VisibilityTreeNode extends TileCoords {
  children: TileChildren<VisibilityTreeNode>;
  visibility?: State;
}

/** The view in world widths from the north-west corner of the canonical world. */
interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const outermostWorldCopy = 3;

/** How every tile stands to one view, for each copy of the world and for all of them together. */
export class VisibilityTree {
  private readonly _area: Area;
  private readonly _roots = new Map<number, VisibilityTreeNode>();
  private readonly _desiredTiles: TileCoords[] = [];
  private readonly _canonicalRoot: VisibilityTreeNode;
  private readonly _desiredTilesCanonical: KeyedTileCoords[];

  /** Either a rectangle of tiles (edges included) at a zoom, or the engine's camera. */
  constructor(bounds: TileRectangle, zoom: number);
  constructor(camera: EngineCamera, options: CoveringOptions);
  constructor(view: TileRectangle | EngineCamera, second: number | CoveringOptions) {
    let targetZoom: number;
    let lowestZoom = 0;
    const copies: number[] = [];
    if (typeof second === 'number') {
      const { min, max } = view as TileRectangle;
      targetZoom = second;
      const size = 2 ** targetZoom;
      this._area = {
        left: min.x / size,
        top: min.y / size,
        right: (max.x + 1) / size,
        bottom: (max.y + 1) / size,
      };
      for (let copy = Math.floor(min.x / size); copy <= Math.floor(max.x / size); copy++) copies.push(copy);
    } else {
      // The engine tests each tile against the camera's frustum, with functions that it keeps to itself. The
      // camera is never pitched or turned here, so its view is a rectangle and all wanted tiles have one level.
      const camera = getCameraView(view as EngineCamera);
      this._area = camera.area;
      const zoom = camera.zoom + Math.log2(camera.tileSize / (second.tileSize ?? 256));
      targetZoom = Math.max(0, second.roundZoom ? Math.round(zoom) : Math.floor(zoom));
      targetZoom = Math.min(targetZoom, second.maxzoom ?? camera.maxZoom);
      lowestZoom = second.minzoom ?? 0;
      if (camera.hasWorldCopies) {
        for (let copy = 1; copy <= outermostWorldCopy; copy++) copies.push(-copy, copy);
      }
      copies.push(0);
    }
    this._markTiles(copies, targetZoom, lowestZoom);
    this._canonicalRoot = createUnion(createNode({ x: 0, y: 0, z: 0 }), this.roots);
    const canonical = new Map(
      this._desiredTiles.map((tile) => {
        const keyed = withKey(wrappedCoords(tile));
        return [keyed.key, keyed];
      }),
    );
    this._desiredTilesCanonical = [...canonical.values()].sort(compareTileCoords);
  }

  get roots(): VisibilityTreeNode[] {
    return [...this._roots.values()];
  }

  get canonicalUnionRoot(): VisibilityTreeNode {
    return this._canonicalRoot;
  }

  /** In the order found; `x` tells the copy of the world. */
  get desiredTiles(): TileCoords[] {
    return this._desiredTiles;
  }

  /** Sorted, each once. */
  get desiredTilesCanonical(): KeyedTileCoords[] {
    return this._desiredTilesCanonical;
  }

  /** The child of a node of one world copy, made when it is first asked for. */
  descendStep(node: VisibilityTreeNode, slot: number): VisibilityTreeNode {
    const existing = node.children[slot];
    if (existing) return existing;
    const child = createNode(getChildCoords(node, slot));
    if (isFullyVisible(node.visibility)) child.visibility = State.FullyVisible;
    else if (node.visibility === State.NotVisible) child.visibility = State.NotVisible;
    else child.visibility = this._getCoverage(child);
    node.children[slot] = child;
    return child;
  }

  getVisibility(coords: TileCoords): State {
    const copy = getWorldCopy(coords);
    let node = this._roots.get(copy);
    if (!node) {
      node = createNode({ x: copy, y: 0, z: 0 });
      node.visibility = this._getCoverage(node);
    }
    while (node.z < coords.z) {
      const { visibility } = node;
      if (visibility === State.DesiredFullyVisible || visibility === State.FullyVisible)
        return State.FullyVisible;
      if (visibility === State.NotVisible) return State.NotVisible;
      node = this.descendStep(node, getSlotBelow(node.z, wrappedCoords(coords)));
    }
    return node.visibility ?? State.NotVisible;
  }

  /** The tile's state in all copies of the world together. */
  getVisibilityCanonical(coords: TileCoords, start: VisibilityTreeNode = this._canonicalRoot): State {
    const canonical = wrappedCoords(coords);
    let node: VisibilityTreeNode | null | undefined = start;
    while (node?.visibility && node.z < canonical.z) node = node.children[getSlotBelow(node.z, canonical)];
    return node?.visibility ?? State.NotVisible;
  }

  private _markTiles(copies: number[], targetZoom: number, lowestZoom: number): void {
    const stack: { node: VisibilityTreeNode; isFull: boolean }[] = [];
    for (const copy of copies) {
      const root = createNode({ x: copy, y: 0, z: 0 });
      this._roots.set(copy, root);
      stack.push({ node: root, isFull: false });
    }
    for (let entry = stack.pop(); entry; entry = stack.pop()) {
      const { node } = entry;
      const coverage = entry.isFull ? State.FullyVisible : this._getCoverage(node);
      const isFull = coverage === State.FullyVisible;
      if (coverage === State.NotVisible || (node.z >= targetZoom && node.z < lowestZoom)) {
        node.visibility = coverage;
      } else if (node.z >= targetZoom) {
        node.visibility = isFull ? State.DesiredFullyVisible : State.DesiredPartiallyVisible;
        this._desiredTiles.push({ x: node.x, y: node.y, z: node.z });
      } else {
        node.visibility = isFull ? State.ParentDesiredFullyVisible : State.ParentDesiredPartiallyVisible;
        for (let slot = 0; slot < 4; slot++) {
          const child = createNode(getChildCoords(node, slot));
          node.children[slot] = child;
          stack.push({ node: child, isFull });
        }
      }
    }
  }

  private _getCoverage({ x, y, z }: TileCoords): State {
    const size = 2 ** -z;
    const { left, top, right, bottom } = this._area;
    if (x * size >= right || y * size >= bottom || (x + 1) * size <= left || (y + 1) * size <= top) {
      return State.NotVisible;
    }
    const isInside =
      x * size >= left && y * size >= top && (x + 1) * size <= right && (y + 1) * size <= bottom;
    return isInside ? State.FullyVisible : State.PartiallyVisible;
  }
}

function createNode({ x, y, z }: TileCoords): VisibilityTreeNode {
  return { x, y, z, children: [null, null, null, null] };
}

/** Fills the canonical node from the nodes that stand at its place in the copies of the world. */
function createUnion(canonical: VisibilityTreeNode, copies: VisibilityTreeNode[]): VisibilityTreeNode {
  const states = copies.map(({ visibility }) => visibility);
  const isFull = states.some(isFullyVisible);
  const hasWantedBelow = states.some(isParentOfWanted);
  if (states.some(isWanted)) {
    canonical.visibility = isFull ? State.DesiredFullyVisible : State.DesiredPartiallyVisible;
  } else if (hasWantedBelow) {
    canonical.visibility = isFull ? State.ParentDesiredFullyVisible : State.ParentDesiredPartiallyVisible;
  } else {
    canonical.visibility = State.NotVisible;
  }
  if (hasWantedBelow) {
    for (let slot = 0; slot < 4; slot++) {
      const children = copies.flatMap((copy) => copy.children[slot] ?? []);
      if (!children.length) continue;
      const child = createNode(getChildCoords(canonical, slot));
      canonical.children[slot] = createUnion(child, children);
    }
  }
  return canonical;
}
