import type { ParticlesIdent } from '@kovraCore';

export interface ParticleParams {
  /** Segments of a streamline. */
  segsPP: number;
  /** Radians that a step goes for each unit of flow. */
  segStep: number;
  /** Phase that a step adds. */
  animStep: number;
  /** Streamlines for a radian. */
  density: number;
  /** Vertices over which a streamline fades in and out. */
  maskMargin: number;
}

const perCircle = (count: number) => count / (2 * Math.PI);

const paramsOfType: Record<ParticlesIdent, ParticleParams> = {
  wind: { segsPP: 24, segStep: 0.00015, animStep: 1, density: perCircle(600), maskMargin: 3 },
  waves: { segsPP: 8, segStep: 0.0002, animStep: 4, density: perCircle(900), maskMargin: 3 },
  currents: { segsPP: 12, segStep: 0.0005, animStep: 1, density: perCircle(800), maskMargin: 2 },
};

/** A small canvas gets fewer streamlines. */
export function getPP(type: ParticlesIdent, shorterSide: number): ParticleParams {
  const params = paramsOfType[type];
  return { ...params, density: params.density * (shorterSide > 370 ? 1 : 0.6) };
}
