export interface Resizable {
  pluginIdent: string;
  /** Widths in px. */
  initialWidth: number;
  min: number;
  max: number;
}

/** The width in px that a pane gets: at least `min`, at most `max` and nine tenths of the window. */
export function paneWidth(
  wanted: number,
  { initialWidth, min, max }: Resizable,
  windowWidth: number,
): number {
  const width = Number.isFinite(wanted) && wanted > 0 ? wanted : initialWidth;
  const upperBound = Math.max(min, Math.min(max, Math.floor(windowWidth * 0.9)));
  return Math.round(Math.max(min, Math.min(upperBound, width)));
}
