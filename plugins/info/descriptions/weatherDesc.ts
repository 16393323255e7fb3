/*
 * Holds the English texts for the general weather layers, from wind and temperature to radar,
 * warnings and the extreme forecast index. They become part of overlaysDesc and are shown as HTML.
 * Three styles occur: single strings, sentences joined by line breaks, and, for the UV index,
 * paragraphs with a list of classes. Two constants carry sentences that several layers need, and
 * template strings put them in when the module loads, so both have to stand above the object.
 */
import { paragraphs, terms } from './markup';

/**
 * Inserted into the texts on low, medium and high clouds, so a change to the scale reaches all
 * three. The templates supply the space before it, and after it where a sentence follows, as for
 * low clouds; it should therefore begin with a capital, end with a full stop and have no spaces at
 * its edges. The abbreviations run from clear to overcast, the same direction as the percentages.
 */
const cloudScale =
  'The cover is given in per cent of the sky, or as pilots tell it: SKC (clear), FEW, SCT (scattered), BKN (broken) and OVC (overcast).';

/**
 * Explains the scale that the layers for wind, temperature and rain have in common; each puts the
 * meaning of the sign before it and a remark of its own after it. The sign gives the direction and
 * the size gives the rarity: 60 % for wind is unusually strong, -85 % for temperature is very
 * unusually cold. The limits hold on both sides, so they are stated once without a sign. Like the
 * cloud scale, it must remain whole sentences without spaces at the ends.
 */
const extremeIndex =
  'The index compares many runs of the ECMWF model with what it usually forecasts for the place and the season, on a scale from -100 % to 100 %. Beyond 50 % either way the weather is unusual, beyond 80 % very unusual.';

/**
 * Many figures are given in two units, rounded to what a reader can remember: 16 °C is 60.8 °F and
 * stands as 61, and 2 km is about 6,560 ft and stands as 6,500. Whoever changes one has to convert
 * the other anew. The limits of the cloud layers at 2 and 6 km recur in neighbouring texts and
 * must agree. The text of capAlerts also serves modelsDesc, whose entries are plain, so it must
 * stay without HTML. Keys have to match the idents of the overlays: after the spread into
 * overlaysDesc the compiler does not report a surplus one.
 */
export const weatherDesc = {
  wind: 'The mean speed and the direction of the wind 10 m above the ground, or at the altitude you have chosen, in knots, Beaufort, m/s, km/h or mph. The moving streaks show where it blows to. Gusts can be much stronger. Buildings, trees, narrow valleys and thermals change the wind on a smaller scale than a model can see.',
  gust: 'The strongest bursts of wind 10 m above the ground, which last for a few seconds. They are given in the unit of the wind, and are often half as strong again as its mean. Models compute gusts in different ways, so they may differ even where they agree on the wind. In thunderstorms and behind mountain ridges gusts can far exceed the forecast.',
  gustAccu:
    'The strongest gust that is expected at each place during the chosen period, in the unit of the wind. It draws the whole track of a storm in one picture. It does not tell when the gust comes or how long the wind lasts: the layer of wind gusts does.',
  temp: 'The temperature of the air in the shade 2 m above the ground, or at the altitude you have chosen, in °C or °F. A model smooths the terrain, so summits are often colder and valleys warmer than shown. In calm, clear nights cold air gathers in hollows, while towns stay warmer than the land around them.',
  dewpoint:
    'The temperature to which the air must cool for its vapour to condense, in °C or °F. The closer it is to the air temperature, the likelier are dew, fog and low cloud. It also tells how muggy a day feels: most people notice it from 16 °C (61 °F) and find it oppressive above 21 °C (70 °F).',
  rh: 'The vapour in the air, in per cent of the most it can hold at its temperature: 2 m above the ground, or at the altitude you have chosen. It rises as the air cools at night and falls in the afternoon. Near 100 % fog or cloud forms; below 30 % skin, plants and firewood dry quickly.',
  wetbulbtemp: [
    'The lowest temperature that evaporating water can bring about, in °C or °F. It equals the air temperature in saturated air and lies far below it in dry air.',
    'It tells how well sweat can cool the body. From about 25 °C (77 °F) hard work becomes a strain, and around 31 °C (88 °F) the heat endangers even healthy people at rest.',
    'In winter, values below 0 °C (32 °F) mean that precipitation is likely to fall as snow.',
  ].join('<br>'),
  solarpower: [
    'The power of the sunlight that reaches level ground, directly and from the sky, in W/m².',
    'A high sun in a clear sky gives about 1000 W/m²; thick cloud lets through a tenth of that.',
    'What a solar panel makes of it also depends on its tilt, its temperature and the shade that falls on it.',
  ].join('<br>'),
  uvindex:
    paragraphs(
      'The strength of the ultraviolet light that burns the skin. It grows with the height of the sun and with altitude; snow, sand and water add to it, and thin cloud hardly weakens it. For unprotected fair skin it means:',
    ) +
    terms({
      '0-2 Low': 'little danger, even over an hour.',
      '3-5 Moderate': 'sunburn in 30 to 45 minutes. Seek shade around noon.',
      '6-7 High': 'sunburn in 20 to 30 minutes. Use sunscreen, a hat and sunglasses.',
      '8-10 Very high': 'sunburn in about 15 minutes. Avoid the midday sun.',
      '11+ Extreme': 'sunburn in 10 minutes or less. Stay in the shade and cover up.',
    }),
  pressure:
    'The pressure of the air, reduced to sea level so that places of any height can be compared, in hPa, mmHg or inHg. Its mean is 1013 hPa. Lows tend to bring cloud and rain, highs calm weather, and the faster it changes across the map, the stronger the wind. Over high mountains the reduced value is only an estimate.',
  rain: 'The rain and snow that fall within the forecast step, usually three hours, as millimetres or inches of water. Marks on the colour tell snow and thunderstorms. Models know the broad rain of fronts better than showers: take a patch of showers as a sign that there will be some in the area, and see the radar for where they are.',
  rainAccu:
    'All precipitation that is expected during the chosen period, in millimetres or inches; snow counts as the water it melts into. One millimetre is one litre on a square metre. Thunderstorms and slopes that face the wind can get much more than the map shows, and long periods add up the errors of each day.',
  snowAccu:
    'The new snow that is expected during the chosen period, in centimetres or inches. It is estimated from the water in the snowfall: cold powder piles up higher, wet snow less. Melting, settling and drifting are left out. Near the snow line, one degree decides between snow and rain.',
  snowcover:
    "The depth of the snow that lies on the ground, old and new together, in centimetres or inches. It is a mean over the model's grid cell, so shaded slopes and hollows hold more, ridges and sunny slopes less. Over glaciers the values are not meaningful, and prepared ski runs are unknown to the model.",
  ptype:
    'What reaches the ground: rain, freezing rain, mixed ice, snow, wet snow, or rain with snow. The type follows from the temperature of each layer of air on the way down, so near the freezing point it is uncertain. Freezing rain turns to ice where it lands, and is dangerous even in small amounts.',
  thunder:
    'How dense the lightning is expected to be, in flashes per square kilometre. The model estimates it from the strength of the updraughts and the ice in its clouds. It tells where and when thunderstorms are likely and how active they may get, but not the path of a single storm.',
  cape: 'Convective available potential energy: the energy that a rising parcel of air can gain, in J/kg. A few hundred are enough for showers and weak thunderstorms, above 1000 storms can be strong, and above 2500 violent. It is only the fuel: without a front, a mountain or enough heat to lift the air, the sky may stay clear.',
  clouds:
    'How much of the sky is covered by clouds of any height, with rain and snow drawn over them. The scale tells the precipitation, in millimetres or inches. A thin veil of high cloud counts like a thick low layer, so see the layers of low, medium and high clouds for how dark the day will be.',
  lclouds: `Clouds from the ground up to about 2 km (6,500 ft), such as stratus, stratocumulus and fair-weather cumulus. They take the most sunshine, hide hills and limit flying by sight. ${cloudScale} Models often clear shallow winter stratus too early.`,
  mclouds: `Clouds between about 2 and 6 km (6,500 to 20,000 ft), such as altocumulus and altostratus. They dim the sun and weaken thermals, and a thickening layer often comes before steady rain. ${cloudScale}`,
  hclouds: `Clouds of ice above about 6 km (20,000 ft), such as cirrus and the anvils of thunderstorms. The sun shines through most of them, even when they cover the whole sky. They colour sunsets and may announce a front a day ahead. ${cloudScale}`,
  fog: 'Where fog is expected, which means a visibility below 1 km. In frost its droplets freeze onto trees, roads and aircraft; this is shown as fog and rime. Fog depends on small differences in wind, soil and terrain, so its edges and the hour at which it clears are uncertain.',
  deg0: 'The altitude above sea level at which the air has 0 °C (32 °F), in metres or feet. Snow usually falls some 300 m (1,000 ft) below it, and clouds above it can put ice on aircraft. In an inversion there may be frost in the valleys although the freezing altitude lies high above them.',
  radar:
    'Precipitation as weather radars have measured it, renewed every few minutes. The colours tell the strength of the echo in dBZ, or the rate in mm/h or in/h that is estimated from it: 20 dBZ is light rain, 40 dBZ heavy rain, and above 55 dBZ hail is likely. Pictures of the time to come carry on the latest movement, and know nothing of showers that have yet to form. Mountains and distance hide precipitation from a radar, and where there is no radar, an empty map does not mean dry weather.',
  satellite:
    'Clouds as weather satellites see them from 36,000 km above the equator. Visible light shows their shape by day. Infrared light works at night too and tells the temperature of their tops, in K, °C or °F: the colder a top, the higher the cloud, and below 220 K (-53 °C) it often belongs to a thunderstorm. The pictures come some minutes late, and lose sharpness towards the poles.',
  capAlerts:
    'Official warnings of dangerous weather, as national agencies publish them in the Common Alerting Protocol. The colour tells the severity: moderate, severe or extreme. Each country has its own thresholds and not all of them share their warnings, so an area without colour is not always safe. Follow the advice of the local authorities.',
  efiWind: `How unusual the wind will be: positive values mean stronger than usual, negative ones calmer. ${extremeIndex} A wind that is normal on a coast can be extreme inland, where it does more harm.`,
  efiTemp: `How unusual the temperature will be: positive values mean warmer than usual, negative ones colder. ${extremeIndex} A mild winter day can therefore rank as high as a heat wave.`,
  efiRain: `How unusual the precipitation will be: high values warn of amounts that are rare there. ${extremeIndex} In a desert a few millimetres can be extreme. Negative values say little, since dry days are common almost everywhere.`,
};
