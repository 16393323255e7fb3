/*
 * Supplies the English texts about air quality, which overlaysDesc merges with those of the other
 * groups under the idents of the layers. The strings are put together once, when the module loads,
 * and nothing changes them later. The index needs headed classes and a link, so it is built with
 * the markup helpers, while the single pollutants are plain sentences. Some texts speak of the air
 * near the ground and others of the whole column above a place, and each gives the unit that fits:
 * µg/m³ or ppbv for the former, for instance, and DU or mg/m² for the latter.
 */
import { link, paragraphs, terms } from './markup';

/**
 * The values are inserted as HTML, so a literal ampersand or angle bracket would have to be
 * written as an entity. The classes of the index adjoin without gaps, 50 to 51 and 100 to 101 up
 * to 500, the end of the scale named in the first paragraph; moving one limit means moving its
 * neighbour. Their order on the page is the order of the keys, which holds because a key such as
 * "0-50 Good" is not a bare integer; JavaScript would move a key like "50" to the front. The ozone
 * figures agree too: 300 DU for 3 mm makes 100 DU per millimetre.
 */
export const airQualityDesc = {
  aqi:
    paragraphs(
      'The Air Quality Index of the United States puts different pollutants, such as fine particles, ozone and nitrogen dioxide, on one scale from 0 to 500. The worst of them sets the value.',
      'The map shows a forecast for whole districts. Beside a busy road or a fire the air can be much worse.',
    ) +
    terms({
      '0-50 Good': 'hardly any risk to health.',
      '51-100 Moderate': 'fine for most; very sensitive people may notice it.',
      '101-150 Unhealthy for sensitive groups':
        'children, the elderly and people with heart or lung disease should take it easy outdoors.',
      '151-200 Unhealthy': 'anybody may feel it. Cut down on hard exercise outdoors.',
      '201-300 Very unhealthy': 'a risk for everybody. Avoid exertion outdoors.',
      '301-500 Hazardous': 'an emergency. Stay indoors and keep the windows shut.',
    }) +
    paragraphs(
      `The environmental agency of the United States tells more at ${link('https://www.airnow.gov', 'AirNow')}.`,
    ),
  pm2p5:
    'Particles smaller than 2.5 µm in the air near the ground, in µg/m³. They come from engines, stoves, industry, farming and wildfires, and are fine enough to get deep into the lungs and the blood. The World Health Organization advises a daily mean of at most 15 µg/m³. They build up under winter inversions; wind and rain clear them.',
  no2: 'Nitrogen dioxide near the ground, in µg/m³. It forms wherever fuel burns hot, so it traces towns, motorways and shipping lanes. It irritates the airways and worsens asthma; the World Health Organization advises a daily mean of at most 25 µg/m³. At the roadside it is several times higher than the model shows.',
  go3: 'Ozone in the air that we breathe, in µg/m³. Sunlight makes it from exhaust gases, so it peaks on hot summer afternoons, often in the countryside downwind of a city. It irritates the eyes and lungs; the World Health Organization advises at most 100 µg/m³ over eight hours. On such days, exercise in the morning.',
  gtco3:
    'All the ozone above a place, in Dobson units (DU). Most of it lies 15 to 35 km up, where it shields us from ultraviolet light. The mean is about 300 DU, which would make a layer of 3 mm at the ground. Below 220 DU one speaks of an ozone hole, as it opens over Antarctica each southern spring.',
  aod550:
    'The aerosol optical depth (AOD) tells how much dust, smoke, sea salt and pollution in the whole atmosphere weaken green light of 550 nm. It has no unit: below 0.1 the sky is deep blue, at 1 it is very hazy, and at 4 the sun can hardly be seen. The particles may drift high above clean air at the ground.',
  tcso2:
    'All the sulphur dioxide above a place, in mg/m². It comes from volcanoes, smelters and the burning of coal and heavy oil, and turns into haze and acid rain within days. A plume may pass high overhead without reaching the ground, and a fresh eruption shows only after satellites have seen it.',
  cosc: 'Carbon monoxide near the ground, in parts per billion by volume (ppbv). Clean air has 50 to 150. The gas comes from incomplete burning and lasts for weeks, so it shows well where the smoke of wildfires and the air of big cities travel. The amounts on this map are far below those that poison people indoors.',
  dustsm:
    'Mineral dust in the air near the ground, in µg/m³. Strong winds lift it from deserts and dry fields and can carry it across oceans. It lowers the visibility, strains the airways and leaves muddy rain. Dust storms that thunderstorms set off are often too small for the model.',
};
