/*
 * Builds the English texts for the layers that pilots use, from cloud heights to turbulence and
 * icing. Simple layers have one string, while the longer ones join paragraphs, explained terms and
 * a list of literature made by the two helpers here. A reference runs through cite, which adds the
 * link, and then through furtherReading, which puts the heading above the list. All of this
 * happens when the module loads, so the helpers must stand before the object that calls them.
 */
import { link, list, paragraphs, terms } from './markup';

/**
 * Expects the DOI in its raw form. Older ones contain angle brackets, which encodeURI turns into
 * %3C and %3E so that they cannot disturb the HTML, while slashes, brackets, colons and semicolons
 * stay as they are. A DOI that is already encoded would be encoded twice, %3C becoming %253C. The
 * characters # and ? are left alone too and would cut the address short. The title in work goes in
 * without escaping.
 */
const cite = (work: string, doi: string) => `${work} ${link(`https://doi.org/${encodeURI(doi)}`, 'DOI')}`;

/**
 * Takes finished HTML strings and keeps their order. Works without a DOI, such as the ICAO annex,
 * are passed as plain text beside the results of cite. Called with no works, it would still give
 * the heading, with an empty list under it.
 */
const furtherReading = (...works: string[]) =>
  paragraphs('<strong>Further reading</strong>') + list(...works);

/**
 * The classes of visibility are read from the top down: 6 km is MVFR, 4 km is IFR and 1 km is
 * LIFR. The heights of the clouds are left out of them on purpose, as the text says, so they
 * differ from a full flight category. The terms under ccl are a legend of the patterns on the map
 * and have to change together with them. Turbulence and icing end their prose by saying that they
 * do not replace official information; keep that when shortening them.
 */
export const flyingDesc = {
  cbase:
    "The height of the lowest clouds above the ground, in metres or feet. The ground is that of the model, which is smoother than the real one: ridges can be in cloud although the base seems high enough. Low bases change quickly and are hard to forecast, so check the airports' reports and forecasts before a flight.",
  cloudtop:
    'The altitude that the highest clouds reach, in metres or feet. It tells whether a flight can stay above the weather, and how mighty showers grow: tops above 9 km (30,000 ft) in unstable air point to thunderstorms. Single cells can rise well above the forecast.',
  visibility:
    'How far one can see near the ground, in kilometres or statute miles, or as the flight rules that it allows: VFR above 8 km (5 miles), MVFR down to 5 km (3 miles), IFR down to 1.6 km (1 mile) and LIFR below that. Fog, precipitation and haze lower it. The height of the clouds, which also limits flying by sight, is not considered here.',
  ccl:
    paragraphs(
      "How high the thermals are expected to carry gliders and paragliders, in metres or feet: up to the base of the cumulus clouds, or to where dry thermals end. Kovra computes this from the models' temperature and humidity. Plain colour means thermals without clouds; the patterns tell the rest:",
    ) +
    terms({
      'Light dots': 'a few cumulus clouds mark the thermals.',
      'Light slanting stripes': 'many cumulus clouds, which may spread and shade the ground.',
      'Dark slanting stripes': 'an overcast sky damps the thermals.',
      'Dark straight stripes': 'showers or rain.',
    }),
  turbulence:
    paragraphs(
      'Turbulence outside of clouds, which neither pilots nor their radar can see. It arises where the wind changes sharply with height or distance, above all at jet streams and in the waves behind mountains. It is given as the eddy dissipation rate (EDR) for the chosen levels, and classed as light, moderate, severe or extreme.',
      'EDR describes the air, not the aircraft: a light one is shaken more by the same value. The eddies are far smaller than the grid of a model, so the map shows where they are likely. Turbulence in thunderstorms and thermals is not covered. The layer does not replace an official briefing.',
    ) +
    furtherReading(
      cite(
        'Ellrod and Knapp (1992), Weather and Forecasting 7, on an index of clear-air turbulence.',
        '10.1175/1520-0434(1992)007<0150:AOCATF>2.0.CO;2',
      ),
      cite(
        'Sharman and others (2006), Weather and Forecasting 21, on joining several indices.',
        '10.1175/WAF924.1',
      ),
      cite(
        'Sharman and Pearson (2017), Journal of Applied Meteorology and Climatology 56, on forecasting EDR.',
        '10.1175/JAMC-D-16-0205.1',
      ),
      'ICAO, Annex 3: Meteorological Service for International Air Navigation.',
    ),
  icing:
    paragraphs(
      'How likely ice is to form on an aircraft at the chosen levels, in per cent, classed as trace, light, moderate or severe. Ice grows where clouds or rain hold water that is colder than the freezing point, mostly between 0 and -20 °C (32 and -4 °F).',
      'Use the layer to see which routes and altitudes need care, together with the freezing altitude and the cloud tops. How fast ice builds up depends on the aircraft and on the size of the drops, and showers can bring heavy icing where the map shows little. It does not replace official warnings and the reports of other pilots.',
    ) +
    furtherReading(
      cite(
        'Bernstein and others (2005), Journal of Applied Meteorology 44, on diagnosing the potential of icing.',
        '10.1175/JAM2246.1',
      ),
      cite(
        'Morcrette and others (2019), Weather and Forecasting 34, on an index of in-flight icing.',
        '10.1175/WAF-D-18-0177.1',
      ),
      'FAA, Advisory Circular 91-74B: Pilot Guide: Flight in Icing Conditions.',
    ),
};
