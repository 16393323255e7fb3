/*
 * Composes the English texts about soil, drought and fire danger. Layers that differ only in depth
 * or in the thickness of the wood share one text, which therefore explains the variants side by
 * side. The pieces are built from the bottom up: the part on depths goes into three larger texts,
 * and these are then assigned to the idents of their layers. They are constants evaluated in order
 * at load, so moving one below its first use would throw.
 */
import { list, paragraphs, terms } from './markup';

/**
 * Ends the texts on anomaly, drought and moisture alike. The two terms correspond to the 40 and
 * 100 at the end of the layers' idents, so a new depth needs an entry here as well as a new key
 * below.
 */
const depths =
  paragraphs('It is computed for two depths:') +
  terms({
    '0-40 cm': 'the topsoil, where grass and young crops root. It answers to rain and heat within days.',
    '0-100 cm': 'the whole root zone of most crops and many trees. It shows what has built up over months.',
  });

/**
 * The sign matters: -30 mm is a lack that about 30 mm of soaking rain would make up, while +30 mm
 * is water to spare.
 */
const moistureAnomaly =
  paragraphs(
    'How much water the plants lack in the soil, or have to spare, against the mean of the years 1961 to 2010 for the same time of the year, in millimetres or inches. A negative value is about the rain that would have to soak in to make up for the deficit.',
  ) + depths;

/**
 * All five parameters are strings, so the compiler does not notice two that are swapped; keep the
 * order soil, precipitation, vegetation, waters. Each phrase is given without a capital or a full
 * stop, since the label and the stop are added here: "dry at the top" becomes "Soil: dry at the
 * top."
 */
const droughtClass = (
  name: string,
  soil: string,
  precipitation: string,
  vegetation: string,
  waters: string,
) =>
  paragraphs(`<strong>${name}</strong>`) +
  list(
    `Soil: ${soil}.`,
    `Precipitation: ${precipitation}.`,
    `Vegetation: ${vegetation}.`,
    `Water bodies: ${waters}.`,
  );

/**
 * The classes run from none to D5, from the mildest to the rarest dryness. The join with an empty
 * separator is needed: adding the array to a string directly would put commas between the blocks.
 */
const drought =
  paragraphs(
    'How rare the present dryness of the soil is, compared with the same time of the year from 1961 to 2010. The rarer it is, the higher the class. These are the usual signs of each:',
  ) +
  // prettier-ignore
  [
    droughtClass('No drought risk', 'as moist as usual, or more', 'normal or above', 'grows as usual', 'at their usual levels'),
    droughtClass('D0 Minor', 'a little drier than usual', 'slightly short for some weeks', 'no visible harm', 'small streams begin to fall'),
    droughtClass('D1 Mild', 'dry at the top', 'short for about a month', 'lawns and seedlings slow down', 'below their usual levels'),
    droughtClass('D2 Moderate', 'dry and crumbling in the root zone', 'clearly short for one or two months', 'wilts on hot days', 'streams and ponds are low'),
    droughtClass('D3 Severe', 'hard, with first cracks', 'short for a season', 'meadows turn yellow, yields fall', 'brooks and shallow wells begin to fail'),
    droughtClass('D4 Exceptional', 'dry far down, with deep cracks', 'far too little for months', 'crops are damaged, trees drop leaves', 'rivers and reservoirs are very low'),
    droughtClass('D5 Extreme', 'dusty, with no water left for roots', 'among the lowest on record', 'harvests fail, trees die', 'many have dried up, and water runs short'),
  ].join('') +
  depths;

/**
 * The percentage is a share of the water between two limits, not of the soil's volume, so 0 % does
 * not mean bone-dry earth. At 40 % plants already save water, but do not yet suffer.
 */
const soilMoisture =
  paragraphs(
    'The water in the soil that plants can use, in per cent. 0 % is the wilting point, at which roots can draw no more; 100 % is the field capacity, the most that the soil holds without draining. Below 50 % plants begin to save water, and below 30 % they suffer. Irrigation is not considered.',
  ) + depths;

/**
 * The name of a class is a response time, not a forecast period. If wood at 20 % lies in weather
 * that would bring it to 8 %, the gap is 12; the 10-hour class closes about 8 of that in ten hours
 * and stands near 12 %, while the 1000-hour class has hardly moved.
 */
const fuelMoisture =
  paragraphs(
    'The water in dead wood, in per cent of its dry weight. Dead wood follows the weather alone, the more slowly the thicker it is. Each class is named for the time in which it makes up about two thirds of a change:',
  ) +
  terms({
    '10-hour fuel': 'twigs from 0.6 to 2.5 cm thick, which dry within a day.',
    '100-hour fuel': 'branches from 2.5 to 7.5 cm, which take several days.',
    '1000-hour fuel': 'logs from 7.5 to 20 cm, which dry only in weeks of drought.',
  }) +
  paragraphs(
    'The lower the value, the more easily a fire starts and the faster it spreads. Below about 10 % the fuel burns readily, and above 25 to 30 % it hardly carries a fire. Dry logs make a fire hot and hard to put out.',
  );

/**
 * Several keys hold the very same string, so an edit to a shared constant shows in every layer
 * that uses it. A remark that is true of one depth or one class alone has to name it in the text.
 */
export const landDesc = {
  moistureAnom40: moistureAnomaly,
  moistureAnom100: moistureAnomaly,
  drought40: drought,
  drought100: drought,
  soilMoisture40: soilMoisture,
  soilMoisture100: soilMoisture,
  fwi: paragraphs(
    'The Fire Weather Index, a system from Canada that is used around the world, tells how fiercely a wildfire would spread once it has started. It follows how temperature, humidity, wind and rain dry the litter and the deeper layers of the forest floor from day to day.',
    'There are six levels of danger: very low, low, moderate, high, very high and extreme. Their thresholds are set for each environmental zone, since the same weather means more in a northern forest than in a dry scrubland.',
    'The map covers today and the next nine days, with the weather of the ECMWF model. It shows no actual fires, and local bans on fire hold whatever it says.',
  ),
  dfm10h: fuelMoisture,
  dfm100h: fuelMoisture,
  dfm1000h: fuelMoisture,
};
