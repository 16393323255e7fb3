/*
 * Holds the wording of the weather news. Each topic has a function that sets a story's town, peak
 * values and weekday into titles and a lead, adds fixed background and advice, and names the field
 * that drawField can draw to go with it. Reader comments, replies and names are plain lists beside
 * it. Nothing is computed or rounded here, so the numbers must arrive ready to print.
 */
import type { Field } from './drawField';
import type { Story, Topic } from './findStories';

interface Wording {
  /**
   * Must be a key of the colour ramps in drawField. It need not match the topic: storm goes with
   * wind, low with pressure and heat with temperature.
   */
  field: Field;
  subtitle: string;
  titles: string[];
  /**
   * Carries bold tags around the peak value, so it has to be output as HTML; the other texts hold
   * no tags.
   */
  lead: string;
  background: string;
  advice: string;
}

/** The words of each topic; `weekday` is the story's day. */
export const wordings: Record<Topic, (story: Story, weekday: string) => Wording> = {
  // The gust is printed as it comes, with km/h behind it: 92 reads "Gusts of 92 km/h head for" the
  // town. A value in another unit has to be converted before it gets here.
  storm: ({ town, peak }, weekday) => ({
    field: 'wind',
    subtitle: 'Wind',
    titles: [
      `Gusts of ${peak.gust} km/h head for ${town}`,
      `A blustery ${weekday} in ${town}`,
      `${town} in the path of the strongest winds`,
    ],
    lead: `The wind freshens around ${town} on ${weekday}, with gusts of up to <b>${peak.gust} km/h</b>.`,
    background:
      'Where the isobars crowd, the air runs fastest. Showers and rough ground then bring the speed from above down to the streets, a few seconds at a time.',
    advice: 'Take in what can blow away, and keep clear of old trees and scaffolding.',
  }),
  // Title and lead print the same peak pressure, so the two agree whichever title is chosen.
  low: ({ town, peak }, weekday) => ({
    field: 'pressure',
    subtitle: 'Lows and fronts',
    titles: [
      `Barometers fall to ${peak.pressure} hPa in ${town}`,
      `A low settles over ${town}`,
      `Why ${weekday} is unsettled in ${town}`,
    ],
    lead: `A low passes ${town} on ${weekday}, and the pressure there sinks to <b>${peak.pressure} hPa</b>.`,
    background:
      'Air spirals into a low and has nowhere to go but up. It cools as it rises, so clouds and rain line up along the fronts that trail from the centre.',
    advice: 'Expect the wind to turn as the centre goes by, and the weather to change with it.',
  }),
  // Both title and lead speak of one hour, so the peak has to be an hourly amount and not the sum
  // of a day.
  rain: ({ town, peak }, weekday) => ({
    field: 'rain',
    subtitle: 'Rain',
    titles: [
      `Up to ${peak.rain} mm of rain an hour for ${town}`,
      `A wet ${weekday} ahead in ${town}`,
      `Bands of rain cross ${town}`,
    ],
    lead: `Moist air reaches ${town} on ${weekday} and brings up to <b>${peak.rain} mm</b> of rain in an hour.`,
    background:
      'A forecast tells the mean over many square kilometres. Single cells can bring several times as much, while the next valley stays dry.',
    advice: 'Look at the radar before you set out, and never drive into a flooded underpass.',
  }),
  // The peak is printed in °C, whereas the temperature ramp in drawField begins at 263, so the
  // field's values can't be used here unconverted. The lead also ranks the town among the hottest
  // great cities, which holds only if the story was chosen by such a comparison.
  heat: ({ town, peak }, weekday) => ({
    field: 'temperature',
    subtitle: 'Heat',
    titles: [
      `${town} heats up to ${peak.temperature} °C`,
      `Little shade for ${town} on ${weekday}`,
      `Hot air lingers over ${town}`,
    ],
    lead: `${town} is among the hottest great cities on ${weekday}, with <b>${peak.temperature} °C</b> in the shade.`,
    background:
      'Sinking air warms and dries on its way down. Under a clear sky the ground adds its share, and stone and asphalt give the heat back long after sunset.',
    advice: 'Drink before you are thirsty, and leave hard work for the early morning.',
  }),
};

/**
 * These are constant strings without town or weekday, so they can stand under any story. One of
 * them contains a line break, which plain HTML would show as a space.
 */
export const commentTexts = [
  'The pressure here has been falling since last night, so the timing looks right to me.',
  'Thanks for the clear maps. We have moved our trip to the day after.',
  'Which model is this based on? The others look a little calmer.',
  'My station on the roof agrees to within a degree.\nImpressive.',
  'Could you write more about how fronts form?',
  'Sailing club here: all boats stay in the harbour.',
  'The animation helped me most. More of those, please!',
  'It came two hours earlier than I expected.',
  'I always compare three models before I believe one.',
  'Greetings from the coast, where the swell arrived first.',
];

/**
 * The second one answers a question and makes little sense below a comment that asks none.
 */
export const replyTexts = [
  'Same here.',
  'Good question: the newest run is the one shown.',
  'Thank you, noted!',
];

/**
 * Split at single spaces, so a name can't contain one itself.
 */
export const readerNames = 'Mira Jonas Aiko Tomás Leila Piet Noor Sven Chiara Kwame Ines'.split(' ');
