import type { PoiIdent } from '@kovraCore';
import { link, paragraphs } from './markup';

/** Markup. */
export const poisDesc: Partial<Record<PoiIdent, string>> = {
  firespots: paragraphs(
    `Places where satellites have lately seen unusual heat, from ${link('https://firms.modaps.eosdis.nasa.gov', 'FIRMS')}, the fire information service of NASA. Most are wildfires or burning fields; some are volcanoes, gas flares or factories. Clouds and thick smoke can hide a fire.`,
    'The value is the fire radiative power per square kilometre: the more heat a fire gives off, the more it burns.',
    'A point is the centre of a satellite pixel, which is between 375 m and 1 km wide. The circle on the small map stands for that pixel: the fire lies somewhere in it and may be much smaller.',
    `More in the service's ${link('https://www.earthdata.nasa.gov/data/tools/firms/faq', 'questions and answers')}.`,
  ),
};
