/** How a tile stands to a view. "Desired" tiles are wanted; a "parent" has wanted tiles below it. */
export enum TileCoverageState {
  NotVisible,
  PartiallyVisible,
  FullyVisible,
  DesiredPartiallyVisible,
  DesiredFullyVisible,
  ParentDesiredPartiallyVisible,
  ParentDesiredFullyVisible,
}

export function isWanted(state: TileCoverageState | undefined): boolean {
  return (
    state === TileCoverageState.DesiredPartiallyVisible || state === TileCoverageState.DesiredFullyVisible
  );
}

export function isParentOfWanted(state: TileCoverageState | undefined): boolean {
  return (
    state === TileCoverageState.ParentDesiredPartiallyVisible ||
    state === TileCoverageState.ParentDesiredFullyVisible
  );
}

export function isFullyVisible(state: TileCoverageState | undefined): boolean {
  return (
    state === TileCoverageState.FullyVisible ||
    state === TileCoverageState.DesiredFullyVisible ||
    state === TileCoverageState.ParentDesiredFullyVisible
  );
}
