import {
  compareTileCoords,
  getChildCoords,
  getSlotBelow,
  getWorldCopy,
  moveToWorldCopy,
  withKey,
  wrappedCoords,
  type KeyedTileCoords,
  type TileChildren,
  type TileCoords,
  type TileRectangle,
} from './tileCoords';

export interface TileQuadTreeNode<Payload> extends KeyedTileCoords {
  children: TileChildren<TileQuadTreeNode<Payload>>;
  payload: Payload | null;
  parent: TileQuadTreeNode<Payload> | null;
  /** What the tile cache found out about the node in the view of that hash. */
  flags?: { allCovered: boolean; visibilityHash: number };
}

const highestLevel = 30;

/** The loaded tiles of the one canonical world, each with its payload. */
export class TileQuadTree<Payload> {
  private readonly _root: TileQuadTreeNode<Payload> = createNode({ x: 0, y: 0, z: 0 }, null);

  get root(): TileQuadTreeNode<Payload> {
    return this._root;
  }

  traverseTo(x: number, y: number, z: number, create: true): TileQuadTreeNode<Payload>;
  traverseTo(x: number, y: number, z: number, create?: boolean): TileQuadTreeNode<Payload> | null;
  traverseTo(x: number, y: number, z: number, create = false): TileQuadTreeNode<Payload> | null {
    const tile = { x: Math.trunc(x), y: Math.trunc(y), z: Math.trunc(z) };
    const size = 2 ** tile.z;
    const isInWorld = tile.x >= 0 && tile.y >= 0 && tile.x < size && tile.y < size;
    if (!(tile.z >= 0 && tile.z <= highestLevel && isInWorld)) {
      throw new Error('Quad tree set coordinates are not in valid range.');
    }
    let node = this._root;
    while (node.z < tile.z) {
      const slot = getSlotBelow(node.z, tile);
      let child = node.children[slot] as TileQuadTreeNode<Payload> | null;
      if (!child) {
        if (!create) return null;
        child = createNode<Payload>(getChildCoords(node, slot), node);
        node.children[slot] = child;
      }
      node = child;
    }
    return node;
  }

  /** Without a payload, the tile's payload goes, and with it the branch that is left empty. */
  set(x: number, y: number, z: number, payload: Payload | null): TileQuadTreeNode<Payload> | null {
    if (payload !== null) {
      const node = this.traverseTo(x, y, z, true);
      node.payload = payload;
      return node;
    }
    let node = this.traverseTo(x, y, z);
    if (node) node.payload = null;
    while (node?.parent && node.payload === null && node.children.every((child) => !child)) {
      const { parent } = node;
      parent.children[parent.children.indexOf(node)] = null;
      node = parent;
    }
    return null;
  }

  delete(x: number, y: number, z: number): null {
    return this.set(x, y, z, null) as null;
  }

  /**
   * The loaded tiles to draw for a rectangle of tiles (edges included). For a missing tile, tiles up to
   * `childLevels` finer stand in, and below them the nearest loaded one that is at most `parentLevels` coarser.
   */
  gatherOrderedRenderable(
    bounds: TileRectangle,
    z: number,
    parentLevels: number,
    childLevels: number,
  ): KeyedTileCoords[] {
    const found = new Map<string, KeyedTileCoords>();
    for (let y = bounds.min.y; y <= bounds.max.y; y++) {
      for (let x = bounds.min.x; x <= bounds.max.x; x++) {
        this._gatherFor(x, y, z, parentLevels, childLevels, found);
      }
    }
    return [...found.values()].sort(compareTileCoords);
  }

  private _gatherFor(
    x: number,
    y: number,
    z: number,
    parentLevels: number,
    childLevels: number,
    found: Map<string, KeyedTileCoords>,
  ): void {
    const worldCopy = getWorldCopy({ x, y, z });
    const canonical = wrappedCoords({ x, y, z });
    const add = (node: TileQuadTreeNode<Payload>) => {
      const tile = moveToWorldCopy(node, worldCopy);
      found.set(tile.key, tile);
    };
    /** True when the node's area is covered; what covers a part of it is added all the same. */
    const addNodeOrChildren = (node: TileQuadTreeNode<Payload> | null, levels: number): boolean => {
      if (!node) return false;
      if (node.payload !== null) {
        add(node);
        return true;
      }
      if (levels <= 0) return false;
      return node.children.map((child) => addNodeOrChildren(child, levels - 1)).every(Boolean);
    };

    let node: TileQuadTreeNode<Payload> | null = this._root;
    let nearestParent: TileQuadTreeNode<Payload> | null = null;
    while (node && node.z < z) {
      if (node.payload !== null) nearestParent = node;
      node = node.children[getSlotBelow(node.z, canonical)] ?? null;
    }
    if (!addNodeOrChildren(node, childLevels) && nearestParent && z - nearestParent.z <= parentLevels) {
      add(nearestParent);
    }
  }
}

function createNode<Payload>(
  coords: TileCoords,
  parent: TileQuadTreeNode<Payload> | null,
): TileQuadTreeNode<Payload> {
  return { ...withKey(coords), children: [null, null, null, null], payload: null, parent };
}
