export type Waypoint = readonly [lat: number, lon: number];

/** A storm track or the path of the highs between the storms: one system after another takes it. */
export interface Track {
  path: readonly Waypoint[];
  /** Hours between two systems, and from birth to death of one. */
  everyHours: number;
  lifeHours: number;
  /** Pressure at the centre against its surroundings, in hPa, in the middle of local winter and summer. */
  depth: readonly [winter: number, summer: number];
  /** Degrees from the centre to where the system ends. */
  reach: number;
}

// prettier-ignore
export const tracks: Track[] = [
  // Lows of the northern oceans and continents.
  { path: [[36, -78], [43, -58], [52, -38], [60, -20], [67, 4]], everyHours: 38, lifeHours: 150, depth: [-42, -17], reach: 19 },
  { path: [[45, -48], [51, -28], [55, -8], [58, 12], [61, 36]], everyHours: 47, lifeHours: 130, depth: [-30, -15], reach: 16 },
  { path: [[31, 128], [38, 146], [46, 164], [52, 183], [57, 206]], everyHours: 36, lifeHours: 150, depth: [-44, -15], reach: 20 },
  { path: [[44, 176], [48, 196], [51, 214], [54, 232]], everyHours: 55, lifeHours: 120, depth: [-30, -12], reach: 16 },
  { path: [[38, -106], [40, -94], [45, -82], [52, -70]], everyHours: 62, lifeHours: 96, depth: [-20, -10], reach: 14 },
  { path: [[55, -122], [52, -105], [50, -88], [54, -68]], everyHours: 70, lifeHours: 100, depth: [-14, -10], reach: 13 },
  { path: [[42, 1], [41, 10], [39, 19], [36, 30], [34, 42]], everyHours: 66, lifeHours: 96, depth: [-17, -4], reach: 11 },
  { path: [[60, 34], [62, 56], [60, 80], [62, 104]], everyHours: 58, lifeHours: 120, depth: [-20, -14], reach: 15 },
  { path: [[47, 92], [46, 108], [48, 124], [53, 140]], everyHours: 64, lifeHours: 96, depth: [-14, -13], reach: 13 },
  { path: [[72, -40], [76, 10], [77, 60], [78, 110]], everyHours: 90, lifeHours: 160, depth: [-18, -12], reach: 13 },
  { path: [[49, -16], [51, 2], [52, 17], [55, 32], [58, 46]], everyHours: 62, lifeHours: 115, depth: [-21, -13], reach: 14 },
  { path: [[63, 96], [62, 116], [60, 136], [59, 152]], everyHours: 74, lifeHours: 110, depth: [-13, -12], reach: 13 },
  // Lows on the lee of the southern continents.
  { path: [[-31, -67], [-35, -57], [-41, -46], [-47, -32]], everyHours: 72, lifeHours: 100, depth: [-17, -13], reach: 12 },
  { path: [[-36, 118], [-38, 132], [-41, 146], [-45, 160]], everyHours: 68, lifeHours: 100, depth: [-17, -13], reach: 12 },
  // The ring of lows around Antarctica.
  { path: [[-42, -58], [-50, -36], [-56, -12], [-61, 12]], everyHours: 40, lifeHours: 140, depth: [-38, -32], reach: 18 },
  { path: [[-44, -6], [-51, 18], [-57, 44], [-62, 68]], everyHours: 42, lifeHours: 140, depth: [-40, -34], reach: 18 },
  { path: [[-43, 50], [-50, 74], [-56, 98], [-62, 124]], everyHours: 41, lifeHours: 140, depth: [-40, -34], reach: 18 },
  { path: [[-43, 106], [-49, 132], [-56, 158], [-62, 182]], everyHours: 43, lifeHours: 140, depth: [-38, -30], reach: 18 },
  { path: [[-41, 162], [-50, 186], [-57, 212], [-63, 238]], everyHours: 42, lifeHours: 140, depth: [-40, -32], reach: 18 },
  { path: [[-44, 222], [-52, 246], [-58, 272], [-64, 296]], everyHours: 44, lifeHours: 140, depth: [-38, -32], reach: 18 },
  { path: [[-34, 152], [-39, 162], [-44, 174], [-50, 188]], everyHours: 90, lifeHours: 96, depth: [-20, -12], reach: 11 },
  // Highs that follow the lows.
  { path: [[50, -112], [43, -96], [37, -80], [34, -60]], everyHours: 84, lifeHours: 130, depth: [15, 7], reach: 19 },
  { path: [[33, -52], [38, -32], [43, -10], [48, 12], [50, 34]], everyHours: 96, lifeHours: 190, depth: [15, 10], reach: 21 },
  { path: [[52, 92], [42, 112], [34, 130], [31, 152]], everyHours: 84, lifeHours: 150, depth: [14, 5], reach: 20 },
  { path: [[31, 170], [36, 192], [39, 214], [42, 234]], everyHours: 100, lifeHours: 170, depth: [13, 9], reach: 21 },
  { path: [[66, 6], [61, 24], [55, 46], [51, 66]], everyHours: 130, lifeHours: 170, depth: [18, 9], reach: 19 },
  { path: [[-33, -62], [-35, -40], [-34, -16], [-33, 8]], everyHours: 92, lifeHours: 170, depth: [11, 8], reach: 19 },
  { path: [[-34, 16], [-37, 42], [-36, 68], [-34, 94]], everyHours: 90, lifeHours: 170, depth: [12, 9], reach: 20 },
  { path: [[-33, 96], [-35, 120], [-38, 146], [-36, 172]], everyHours: 88, lifeHours: 170, depth: [13, 10], reach: 20 },
  { path: [[-35, 176], [-38, 202], [-37, 228], [-34, 254]], everyHours: 94, lifeHours: 180, depth: [12, 9], reach: 20 },
];

/** Tracks of tropical cyclones; `season` is the share of them that form in northern winter and in summer. */
// prettier-ignore
export const tropicalTracks: (Omit<Track, 'depth'> & { depth: number; season: readonly [number, number] })[] = [
  { path: [[9, 152], [13, 139], [17, 128], [24, 123], [34, 133]], everyHours: 150, lifeHours: 210, depth: -62, reach: 9, season: [0.45, 1] },
  { path: [[12, -32], [16, -48], [20, -63], [27, -73], [39, -62]], everyHours: 170, lifeHours: 230, depth: -58, reach: 9, season: [0, 0.8] },
  { path: [[11, -96], [14, -107], [18, -116], [22, -124]], everyHours: 190, lifeHours: 180, depth: -48, reach: 8, season: [0, 0.8] },
  { path: [[-11, 86], [-15, 74], [-19, 62], [-27, 57], [-36, 64]], everyHours: 200, lifeHours: 210, depth: -55, reach: 9, season: [0.85, 0] },
  { path: [[-13, 168], [-16, 161], [-21, 160], [-29, 168]], everyHours: 230, lifeHours: 180, depth: -48, reach: 8, season: [0.7, 0] },
  { path: [[-12, 128], [-15, 120], [-19, 114], [-25, 114]], everyHours: 260, lifeHours: 150, depth: -46, reach: 8, season: [0.6, 0] },
  // Across the 180th meridian. The northern ones follow so closely all year that the world is never without a cyclone.
  { path: [[9, 198], [11, 185], [14, 171], [19, 160], [29, 158]], everyHours: 125, lifeHours: 260, depth: -88, reach: 9, season: [1, 1] },
  { path: [[-11, 170], [-15, 177], [-19, 186], [-25, 193], [-32, 203]], everyHours: 240, lifeHours: 200, depth: -66, reach: 8, season: [0.85, 0] },
];

/** Centres that stay all season long, with their pressure in January and in July. */
// prettier-ignore
export const standing: { at: Waypoint; reach: number; january: number; july: number }[] = [
  { at: [34, -32], reach: 34, january: 5, july: 9 },
  { at: [62, -30], reach: 26, january: -12, july: -3 },
  { at: [36, 216], reach: 34, january: 4, july: 10 },
  { at: [52, 184], reach: 30, january: -13, july: -1 },
  { at: [50, 96], reach: 38, january: 20, july: -6 },
  { at: [63, 126], reach: 26, january: 10, july: -2 },
  { at: [30, 68], reach: 30, january: 3, july: -13 },
  { at: [25, 4], reach: 26, january: 3, july: -4 },
  { at: [38, -112], reach: 20, january: 5, july: -4 },
  { at: [72, -42], reach: 18, january: 6, july: 4 },
  { at: [-30, -8], reach: 32, january: 5, july: 7 },
  { at: [-32, 84], reach: 32, january: 5, july: 7 },
  { at: [-31, 268], reach: 34, january: 6, july: 7 },
  { at: [-23, 134], reach: 26, january: -8, july: 6 },
  { at: [-20, 24], reach: 24, january: -6, july: 4 },
  { at: [-18, -60], reach: 24, january: -5, july: 3 },
  { at: [-72, 200], reach: 20, january: -6, july: -9 },
];
