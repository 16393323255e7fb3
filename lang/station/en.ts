/**
 * Defines the English station texts and, through its keys, the contract for other code: the German
 * table is type-checked against them, and TextGroups turns them into valid text keys. Renaming a
 * key here therefore means renaming it in the translations and wherever it is used. Health advice
 * is keyed by pollutant and level, five pollutants (PM, O3, NO2, SO2, CO) times six levels from
 * GOOD to HAZARDOUS, which makes 30 texts; both particle sizes share the PM set. The groups of
 * people named differ by pollutant, so similar sentences cannot be merged. Placeholders such as
 * {{id}} are part of the text and must survive edits.
 */
export default {
  STATION_ABOUT: 'About this station',
  STATION_ADD: 'Add your weather station',
  STATION_AQI_NOTE: 'Values measured by an air quality sensor',
  STATION_AVAILABILITY: 'Data available {{value}}% of the time',
  STATION_COMPARE_ADD: 'Compare',
  STATION_COMPARE_MODELS: 'Compare forecast models',
  STATION_COMPARE_TEMP_ERROR: 'Temp. error',
  STATION_COMPARE_WIND_ERROR: 'Wind error',
  STATION_DUPLICATE_ENHANCED: 'Temperature and precipitation are taken from that station.',
  STATION_DUPLICATE_ENHANCED_PRECIP: 'Precipitation is taken from that station.',
  STATION_DUPLICATE_ENHANCED_TEMP: 'Temperature is taken from that station.',
  STATION_DUPLICATE_EXISTS: 'Another station at the same place',
  STATION_HEALTH_RECCOMENDATION: 'Health recommendation',
  STATION_LABEL_MAX: 'Max',
  STATION_LEGEND_AIRQ: 'AQI',
  STATION_LEGEND_CARBON: 'Black carbon',
  STATION_LEGEND_CARBON_CO: 'Carbon monoxide',
  STATION_LEGEND_CO2: 'Carbon dioxide',
  STATION_LEGEND_FLIGHT_RULES: 'Flight rules',
  STATION_LEGEND_NO: 'Nitric oxide',
  STATION_LEGEND_NO2: 'Nitrogen dioxide',
  STATION_LEGEND_NOX: 'Nitrogen oxides',
  STATION_LEGEND_PM10: 'Coarse particles',
  STATION_LEGEND_PM25: 'Fine particles',
  STATION_LEGEND_SOLAR_RADIATION: 'Solar radiation',
  STATION_LEGEND_SULPHUR: 'Sulfur dioxide',
  STATION_LEGEND_TIME: 'Time',
  STATION_LOADING_ERROR_204: 'The station <b>{{id}}</b> has sent no data recently.',
  STATION_LOADING_ERROR_400: 'We do not know the station <b>{{id}}</b>.',
  STATION_LOADING_ERROR_500: 'Our server failed to load the data of this station. Please try again later.',
  STATION_LOADING_ERROR_XXX:
    'The data of this station could not be loaded (error {{status}}). Please try again later.',
  STATION_LOADING_OBS: 'Loading observations...',
  STATION_MAGNETIC_DECLINATION: 'Magnetic declination',
  STATION_OBS: 'Observations',
  STATION_OBS_1HOUR: '1h observations',
  STATION_OBS_LATEST: 'latest observation',
  STATION_OBS_MISSING: 'No data:',
  STATION_OBS_PAST: 'Observed',
  STATION_OBS_UPDATED: 'Observations updated',
  STATION_OBS_WEATHER: 'Weather',
  STATION_POLLUTANTS: 'Pollutants',
  STATION_PRECIPITATION: 'Precipitation',
  STATION_REPORTING_DELAY: 'delay',
  STATION_REPORTING_TIME: 'Reports every',
  STATION_SWITCHER_OBS_VS_FCST: 'Observations vs. forecast',
  STATION_SWITCHER_TEMP: 'Temperature, wind',
  STATION_SWITCHER_WIND: 'Wind in detail',
  STATION_TYPE: 'Station type',
  STATION_TYPE_AQI: 'Air quality station',
  STATION_TYPE_WEATHER: 'Weather station',
  STATION_WIND_GUST: 'Gusts',
  AIRQ_INFO_BC: 'Soot from diesel engines, wood fires and other burning.',
  AIRQ_INFO_CO: 'A gas from burning with too little air, such as in engines and stoves.',
  AIRQ_INFO_CO2: 'A gas from breathing and burning. It warms the climate.',
  AIRQ_INFO_NO: 'A gas from engines and power plants. In the air it turns into nitrogen dioxide.',
  AIRQ_INFO_NO2: 'A gas from traffic and power plants that irritates the airways.',
  AIRQ_INFO_NOX: 'Nitric oxide and nitrogen dioxide together, mostly from traffic.',
  AIRQ_INFO_O3: 'A gas that forms from other pollutants in sunlight and irritates the airways.',
  AIRQ_INFO_PM10: 'Particles smaller than 10 µm, such as dust, pollen and mold.',
  AIRQ_INFO_PM25: 'Particles smaller than 2.5 µm from smoke and exhaust. They reach deep into the lungs.',
  AIRQ_INFO_SO2: 'A gas from burning coal and oil and from volcanoes that irritates the airways.',
  AIRQ_REC_PM_GOOD: 'The air is good. Enjoy your time outdoors.',
  AIRQ_REC_PM_MODERATE: 'Unusually sensitive people should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_PM_UNHEALTHY_SENSITIVE:
    'People with heart or lung disease, older adults and children should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_PM_UNHEALTHY:
    'People with heart or lung disease, older adults and children should avoid long or heavy exertion outdoors. Everyone else should cut down on it.',
  AIRQ_REC_PM_VERY_UNHEALTHY:
    'People with heart or lung disease, older adults and children should avoid all exertion outdoors. Everyone else should avoid long or heavy exertion.',
  AIRQ_REC_PM_HAZARDOUS:
    'Everyone should avoid all exertion outdoors. People with heart or lung disease, older adults and children should stay indoors.',
  AIRQ_REC_O3_GOOD: 'The air is good. Enjoy your time outdoors.',
  AIRQ_REC_O3_MODERATE: 'Unusually sensitive people should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_O3_UNHEALTHY_SENSITIVE:
    'People with lung disease, children, older adults and people who work outdoors should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_O3_UNHEALTHY:
    'People with lung disease, children, older adults and people who work outdoors should avoid long or heavy exertion outdoors. Everyone else should cut down on it.',
  AIRQ_REC_O3_VERY_UNHEALTHY:
    'People with lung disease, children, older adults and people who work outdoors should avoid all exertion outdoors. Everyone else should avoid long or heavy exertion.',
  AIRQ_REC_O3_HAZARDOUS:
    'Everyone should avoid all exertion outdoors. People with lung disease, children, older adults and people who work outdoors should stay indoors.',
  AIRQ_REC_NO2_GOOD: 'The air is good. Enjoy your time outdoors.',
  AIRQ_REC_NO2_MODERATE: 'Unusually sensitive people should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_NO2_UNHEALTHY_SENSITIVE:
    'People with asthma, children and older adults should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_NO2_UNHEALTHY:
    'People with asthma, children and older adults should avoid long or heavy exertion outdoors. Everyone else should cut down on it.',
  AIRQ_REC_NO2_VERY_UNHEALTHY:
    'People with asthma, children and older adults should avoid all exertion outdoors. Everyone else should avoid long or heavy exertion.',
  AIRQ_REC_NO2_HAZARDOUS:
    'Everyone should avoid all exertion outdoors. People with asthma, children and older adults should stay indoors.',
  AIRQ_REC_SO2_GOOD: 'The air is good. Enjoy your time outdoors.',
  AIRQ_REC_SO2_MODERATE: 'Unusually sensitive people should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_SO2_UNHEALTHY_SENSITIVE:
    'People with asthma, children and older adults should cut down on long or heavy exertion outdoors.',
  AIRQ_REC_SO2_UNHEALTHY:
    'People with asthma, children and older adults should avoid long or heavy exertion outdoors. Everyone else should cut down on it.',
  AIRQ_REC_SO2_VERY_UNHEALTHY:
    'People with asthma, children and older adults should avoid all exertion outdoors. Everyone else should avoid long or heavy exertion.',
  AIRQ_REC_SO2_HAZARDOUS:
    'Everyone should avoid all exertion outdoors. People with asthma, children and older adults should stay indoors.',
  AIRQ_REC_CO_GOOD: 'The air is good. Enjoy your time outdoors.',
  AIRQ_REC_CO_MODERATE: 'The air is fine for almost everyone.',
  AIRQ_REC_CO_UNHEALTHY_SENSITIVE:
    'People with heart disease should cut down on heavy exertion and avoid busy roads.',
  AIRQ_REC_CO_UNHEALTHY: 'People with heart disease should avoid heavy exertion and busy roads.',
  AIRQ_REC_CO_VERY_UNHEALTHY:
    'People with heart disease should avoid all exertion and stay away from busy roads.',
  AIRQ_REC_CO_HAZARDOUS:
    'People with heart disease should stay indoors and rest. Everyone else should avoid heavy exertion.',
};
