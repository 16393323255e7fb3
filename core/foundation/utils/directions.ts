export interface DirectedWind {
  wind: number;
  dir: number;
}

export function vec2size(u: number, v: number): number {
  return Math.sqrt(u * u + v * v);
}

/** Where the flow comes from, in degrees, rounded down to a multiple of `step`; due north is 360. */
export function vec2dir(u: number, v: number, step = 1): number {
  return Math.floor(((Math.atan2(u, v) * 180) / Math.PI + 180) / step) * step;
}

export function wind2obj([u, v]: readonly number[]): DirectedWind {
  return { wind: vec2size(u!, v!), dir: vec2dir(u!, v!, 10) };
}

export function wave2obj([u, v, size]: readonly number[]): { period: number; dir: number; size: number } {
  return { period: vec2size(u!, v!), dir: vec2dir(u!, v!, 10), size: size! };
}

export function hasDirection(value: { wind?: unknown; dir?: unknown }): value is DirectedWind {
  const { wind, dir } = value;
  return typeof dir === 'number' && typeof wind === 'number' && dir <= 360 && wind >= 0;
}

/** Markup of the wind arrow, or nothing for a wind without direction. */
export function windDir2html(value: { wind?: unknown; dir?: unknown }): string {
  if (!hasDirection(value)) return '';
  const turn = `transform: rotate(${value.dir}deg)`;
  return `<div class="iconfont" style="${turn}; -webkit-${turn}">&quot;</div>`;
}
