export interface WindBarb {
  /** Where the wind blows. */
  x: number;
  y: number;
  length: number;
  /** In m/s. */
  speed: number;
  /** Where the wind comes from, clockwise from north. */
  radians: number;
  color: string;
  calmColor: string;
}

const knotsPerMs = 1.943844;

/** The staff points to where the wind comes from; a pennant stands for 50 knots, a feather for 10, half a one for 5. */
export function drawWindBarb(ctx: CanvasRenderingContext2D, barb: WindBarb): void {
  const { x, y, length, speed, radians } = barb;
  let fives = Math.round((speed * knotsPerMs) / 5);
  if (!fives) {
    ctx.strokeStyle = barb.calmColor;
    ctx.beginPath();
    for (const radius of [0.07 * length, 0.16 * length]) {
      ctx.moveTo(x + radius, y);
      ctx.arc(x, y, radius, 0, 2 * Math.PI);
    }
    ctx.stroke();
    return;
  }

  const [alongX, alongY] = [Math.sin(radians), -Math.cos(radians)];
  const spacing = 0.17 * length;
  const featherX = 0.5 * spacing * alongX - 0.35 * length * alongY;
  const featherY = 0.5 * spacing * alongY + 0.35 * length * alongX;
  /** Distance of the next feather from the base. */
  let at = length;
  const point = (distance: number) => [x + distance * alongX, y + distance * alongY] as const;

  ctx.strokeStyle = ctx.fillStyle = barb.color;
  ctx.beginPath();
  ctx.moveTo(x, y);
  ctx.lineTo(...point(length));
  // Half a feather alone at the tip would look like a whole one.
  if (fives === 1) at -= spacing;
  const hasPennant = fives >= 10;
  const pennants: number[] = [];
  for (; fives >= 10; fives -= 10, at -= spacing) pennants.push(at);
  if (hasPennant) at -= spacing;
  for (; fives > 0; fives -= 2, at -= spacing) {
    const share = fives === 1 ? 0.5 : 1;
    const [startX, startY] = point(at);
    ctx.moveTo(startX, startY);
    ctx.lineTo(startX + share * featherX, startY + share * featherY);
  }
  ctx.stroke();

  if (!pennants.length) return;
  ctx.beginPath();
  for (const start of pennants) {
    const [backX, backY] = point(start - spacing);
    ctx.moveTo(...point(start));
    ctx.lineTo(backX + featherX, backY + featherY);
    ctx.lineTo(backX, backY);
    ctx.closePath();
  }
  ctx.fill();
}
