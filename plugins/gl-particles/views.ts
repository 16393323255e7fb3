/** A rectangle of the map in world widths; `left` goes on beyond the antimeridian, `top` is its north edge. */
export interface View {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Where something lies in a view: its lower left corner and its size, in parts of the view. */
export type Placement = readonly [x: number, y: number, width: number, height: number];

/** Where an earlier view lies in the present one, on the nearest copy of the world. */
export function placeInView(earlier: View, view: View): Placement {
  const shift = earlier.left + earlier.width / 2 - (view.left + view.width / 2);
  const left = earlier.left - Math.round(shift);
  return [
    (left - view.left) / view.width,
    (view.top + view.height - (earlier.top + earlier.height)) / view.height,
    earlier.width / view.width,
    earlier.height / view.height,
  ];
}

export const isSamePlace = ([x, y, width, height]: Placement): boolean =>
  x === 0 && y === 0 && width === 1 && height === 1;

/** Adds parts of the view's own width and height on each side. */
export const growView = ({ left, top, width, height }: View, x: number, y: number): View => ({
  left: left - x * width,
  top: top - y * height,
  width: width * (1 + 2 * x),
  height: height * (1 + 2 * y),
});
