import { type LevelIdent, type ParticlesIdent, store } from '@kovraCore';

/** How many particles a view gets: its area / (constant × pow ^ (zoom − zoom0)). */
interface CountLaw {
  constant: number;
  pow: number;
  zoom: number;
}

interface ParticleOptions {
  /** The user's own settings apply. */
  configurable?: boolean;
  multiplier: CountLaw;
  /** Page pixels by the rounded map zoom. */
  lineWidth?: number[];
  /** Bends the speed, so that weak flows still move visibly. */
  glSpeedCurvePowParam: number;
  glMinSpeedParam: number;
  /** The length of a vector, in the data's units, that moves at full speed. */
  glMaxSpeedParam: number;
  glParticleWidth: number;
  /** Extra length along the motion in pixels. */
  glParticleLengthEx: number;
  /** Page pixels a second at full speed. */
  glSpeedPx: number;
  glCountMul: number;
  glVelocity?: number;
  glOpacity?: number;
  glBlending?: number;
}

const maxAmount = 15_000;

const defaultLineWidth = [
  0.6, 0.6, 0.6, 1, 1.2, 1.6, 1.8, 2, 2.2, 2.4, 2.4, 2.4, 2.4, 2.6, 2.8, 3, 3, 3, 3, 3, 3, 3, 3, 3,
];

/** Factors of the speed on the screen by the rounded map zoom. */
const zoom2speed = [0.5, 0.5, 0.5, 0.6, 0.7, 0.8, 0.9, ...Array<number>(18).fill(1)];

/** Winds grow with height; the vectors shrink, so that the particles stay readable. */
const level2reduce: Record<LevelIdent, number> = {
  surface: 1,
  '100m': 1,
  '975h': 1,
  '950h': 1,
  '925h': 0.98,
  '900h': 0.9,
  '850h': 0.8,
  '800h': 0.77,
  '700h': 0.7,
  '600h': 0.65,
  '500h': 0.6,
  '400h': 0.55,
  '300h': 0.5,
  '250h': 0.45,
  '200h': 0.45,
  '150h': 0.35,
  '10h': 0.25,
};

/** The look of one kind of particles. */
export class ParticleSettings {
  readonly zoom2speed = zoom2speed;
  readonly level2reduce = level2reduce;
  readonly options: Required<ParticleOptions>;

  constructor(options: ParticleOptions) {
    this.options = {
      configurable: false,
      lineWidth: defaultLineWidth,
      glVelocity: 1,
      glOpacity: 1,
      glBlending: 1,
      ...options,
    };
  }

  /** What the user has set, of kinds that follow it. */
  get config() {
    return this.options.configurable ? store.get('particles') : null;
  }

  getAmountMultiplier(): number {
    return this.config?.multiplier ?? 1;
  }

  /** Page pixels of the map and its rounded zoom. */
  getAmount(width: number, height: number, zoom: number): number {
    const { constant, pow, zoom: zoom0 } = this.options.multiplier;
    const areaOfOne = constant * (this.getAmountMultiplier() * pow) ** (zoom - zoom0);
    return Math.min(maxAmount, Math.round((width * height) / areaOfOne));
  }

  getLineWidth(zoom: number): number {
    return this.options.lineWidth[zoom]! * (this.config?.width ?? 1);
  }
}

export const particleSettings: Record<ParticlesIdent, ParticleSettings> = {
  wind: new ParticleSettings({
    configurable: true,
    multiplier: { constant: 50, pow: 1.6, zoom: 2 },
    glSpeedCurvePowParam: 0.7,
    glMinSpeedParam: 1.5,
    glMaxSpeedParam: 30,
    glParticleWidth: 1.3,
    glParticleLengthEx: 0.1,
    glSpeedPx: 100,
    glCountMul: 1,
  }),
  currents: new ParticleSettings({
    multiplier: { constant: 50, pow: 1.5, zoom: 2 },
    glSpeedCurvePowParam: 0.4,
    glMinSpeedParam: 0.2,
    glMaxSpeedParam: 1.2,
    glParticleWidth: 0.6,
    glParticleLengthEx: 0.1,
    glSpeedPx: 50,
    glOpacity: 1.3,
    glBlending: 1.05,
    glCountMul: 4,
  }),
  waves: new ParticleSettings({
    multiplier: { constant: 50, pow: 1.3, zoom: 2 },
    lineWidth: Array<number>(24).fill(1),
    glSpeedCurvePowParam: 1,
    glMinSpeedParam: 0.5,
    glMaxSpeedParam: 10,
    glParticleWidth: 5.5,
    glParticleLengthEx: 1,
    glSpeedPx: 8,
    glOpacity: 1.6,
    glBlending: 0.93,
    glCountMul: 1.5,
  }),
};
