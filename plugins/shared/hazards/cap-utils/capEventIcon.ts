import { glyphs } from '../../ui/glyph/index';

/** By the letter of the event's type. */
const icons: Record<string, string> = {
  R: glyphs.drops,
  T: glyphs.thunderstorm,
  N: glyphs.thunderstorm,
  F: glyphs.waves,
  C: glyphs.waves,
  I: glyphs.fire,
  S: glyphs.snow,
  H: glyphs.measuredTemp,
  L: glyphs.measuredTemp,
  W: glyphs.wind,
  G: glyphs.frost,
  P: glyphs.people,
  Q: glyphs.pollution,
  A: glyphs.peak,
  V: glyphs.volcano,
  E: glyphs.earthquake,
  M: glyphs.landslide,
};

/** The glyph of a warning's kind, or the plain sign of warnings. */
export const capEventIcon = (type?: string): string =>
  type !== undefined && Object.hasOwn(icons, type) ? icons[type]! : glyphs.warning;
