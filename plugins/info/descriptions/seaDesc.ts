/**
 * Gives the English texts about waves, swell, currents and sea temperature, which overlaysDesc
 * merges into the common table. Most are single strings; wavePower is an array of three sentences
 * joined by line breaks, so there is a break between them but none after the last. Its example
 * shows the rule it states: 2 m and 10 seconds give about 20 kW/m, so 4 m at the same period gives
 * about 80, and 2 m at 5 seconds about 10. The three swells are ranked by strength at each place,
 * and their texts refer to one another, so they should be edited together.
 */
export const seaDesc = {
  waves:
    'The significant height of all waves together, wind waves and swell, in metres or feet: the mean of the highest third of them. Single waves can be twice as high. The period is the time from one crest to the next. Near the shore, shallows and currents change the waves more than the model can tell.',
  wwaves:
    'The waves that the wind raises on the spot, with their significant height in metres or feet. They are short and steep and run with the wind. They grow with its strength, with the time for which it blows and with the stretch of open water behind them.',
  swell1:
    'The strongest swell: waves that have left the wind that made them, and may have crossed an ocean since. Its height is given in metres or feet, its period in seconds. The longer the period, the more power it carries and the higher it rears up in shallow water; surfers look for 10 seconds or more.',
  swell2:
    'The second strongest swell, with its height in metres or feet and its period in seconds. It comes from another storm than the first, and often from another direction. Where the two cross, the sea is confused and boats roll. Swells are ranked anew at each place, so the map can change abruptly where two swap ranks.',
  swell3:
    'The third strongest swell, with its height in metres or feet and its period in seconds. It is mostly low and hard to notice at sea. With a long period it can be the forerunner of a distant storm, and may reach a coast that is sheltered from the other two.',
  wavePower: [
    'The energy that the waves carry forward, in kilowatts for each metre of their crest (kW/m).',
    'It grows with the period and with the square of the height: waves of 2 m and 10 seconds carry about 20 kW/m.',
    'It tells the force of the surf better than the height alone. The value is for deep water; part of it is lost on the way to the beach.',
  ].join('<br>'),
  currents:
    'The speed and the direction of the water at the surface of the sea, in knots, m/s, km/h or mph. Wind, differences in heat and salt, and the tides all drive it. Currents in harbours and narrow straits, and rip currents at beaches, are too small for the model.',
  currentsTide:
    'The part of the current that the tides cause, in knots, m/s, km/h or mph. On most coasts it turns about every six hours, and it is strongest around new and full moon, in shallow seas and off headlands. In narrow channels it can be much faster than shown: navigate by the official tide tables.',
  sst: 'The temperature of the topmost layer of the sea, in °C or °F. It changes slowly, unless an offshore wind brings up cold water from below. Shallow bays can be some degrees warmer in summer. Tropical storms draw their strength from water above 26 °C (79 °F).',
};
