import { glyphs } from '../../ui/glyph/index';

export const favTypeGlyphs = {
  fav: glyphs.starOutline,
  airport: glyphs.airplane,
  station: glyphs.windsock,
  webcam: glyphs.webcam,
  route: glyphs.signpost,
};

export const stationKindGlyphs = { stations: glyphs.windsock, airq: glyphs.molecule };

export function parseFavStationId(stationId: string | undefined): {
  type: keyof typeof stationKindGlyphs;
  realId: string;
} {
  if (!stationId) throw new Error('stationId is not defined in favs component.');
  return {
    type: stationId.startsWith('airq-') ? 'airq' : 'stations',
    realId: stationId.replace(/^airq-airq-/, 'airq-'),
  };
}

export function favGlyph(favType: string, stationId?: string): string {
  if (favType === 'station' && stationId) return stationKindGlyphs[parseFavStationId(stationId).type];
  return favTypeGlyphs[
    Object.hasOwn(favTypeGlyphs, favType) ? (favType as keyof typeof favTypeGlyphs) : 'fav'
  ];
}
