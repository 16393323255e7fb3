/*
 * Supplies the German texts of the weather station screens, from labels and loading errors to
 * pollutant descriptions and health advice. The English table serves as a type here: the import is
 * erased on compilation, so loading German does not pull in the English texts. That type feeds the
 * check at the end of the object, which ties the German keys to the English ones. Readers are
 * addressed informally, as in "versuche es später erneut", and numbers follow German usage, so the
 * English "2.5 µm" becomes "2,5 µm". New or changed sentences should keep both habits.
 */
import type english from './en';

/**
 * The closing satisfies clause demands a string for every English key, so deleting STATION_ABOUT
 * here fails type checking, while the object still keeps its own inferred type. It compares keys
 * and value types but never looks inside the strings. Placeholders therefore need care by hand:
 * {{value}}, {{id}} and {{status}} must keep their exact spelling, and the <b> pairs must stay
 * closed. Word order around them is free, as "Daten zu {{value}}% der Zeit verfügbar" shows. In
 * the advice texts "sie einschränken" refers back to "Anstrengung" in the sentence before, so
 * those two sentences have to stay together.
 */
export default {
  STATION_ABOUT: 'Über diese Station',
  STATION_ADD: 'Eigene Wetterstation hinzufügen',
  STATION_AQI_NOTE: 'Werte eines Luftqualitätssensors',
  STATION_AVAILABILITY: 'Daten zu {{value}}% der Zeit verfügbar',
  STATION_COMPARE_ADD: 'Vergleichen',
  STATION_COMPARE_BEST: 'Kleinster Fehler',
  STATION_COMPARE_MODELS: 'Vorhersagemodelle vergleichen',
  STATION_COMPARE_TEMP_ERROR: 'Temp.-Fehler',
  STATION_COMPARE_WIND_ERROR: 'Windfehler',
  STATION_DEW_POINT_SHORT: 'TP',
  STATION_DUPLICATE_ENHANCED: 'Temperatur und Niederschlag stammen von jener Station.',
  STATION_DUPLICATE_ENHANCED_PRECIP: 'Der Niederschlag stammt von jener Station.',
  STATION_DUPLICATE_ENHANCED_TEMP: 'Die Temperatur stammt von jener Station.',
  STATION_DUPLICATE_EXISTS: 'Eine weitere Station am selben Ort',
  STATION_HEALTH_RECCOMENDATION: 'Gesundheitsempfehlung',
  STATION_LABEL_MAX: 'Max',
  STATION_LEGEND_AIRQ: 'AQI',
  STATION_LEGEND_CARBON: 'Ruß',
  STATION_LEGEND_CARBON_CO: 'Kohlenmonoxid',
  STATION_LEGEND_CO2: 'Kohlendioxid',
  STATION_LEGEND_FLIGHT_RULES: 'Flugregeln',
  STATION_LEGEND_NO: 'Stickstoffmonoxid',
  STATION_LEGEND_NO2: 'Stickstoffdioxid',
  STATION_LEGEND_NOX: 'Stickoxide',
  STATION_LEGEND_PM10: 'Grober Feinstaub',
  STATION_LEGEND_PM25: 'Feinstaub',
  STATION_LEGEND_SOLAR_RADIATION: 'Sonnenstrahlung',
  STATION_LEGEND_SULPHUR: 'Schwefeldioxid',
  STATION_LEGEND_TIME: 'Zeit',
  STATION_LOADING_ERROR_204: 'Die Station <b>{{id}}</b> hat in letzter Zeit keine Daten gesendet.',
  STATION_LOADING_ERROR_400: 'Die Station <b>{{id}}</b> kennen wir nicht.',
  STATION_LOADING_ERROR_500:
    'Unser Server konnte die Daten dieser Station nicht laden. Bitte versuche es später erneut.',
  STATION_LOADING_ERROR_XXX:
    'Die Daten dieser Station konnten nicht geladen werden (Fehler {{status}}). Bitte versuche es später erneut.',
  STATION_LOADING_OBS: 'Messungen werden geladen ...',
  STATION_MAGNETIC_DECLINATION: 'Magnetische Missweisung',
  STATION_MINI_MAP_HIDE: 'Minikarte ausblenden',
  STATION_MINI_MAP_SHOW: 'Minikarte zeigen',
  STATION_OBS: 'Messungen',
  STATION_OBS_1HOUR: 'Stündliche Messungen',
  STATION_OBS_LATEST: 'neueste Messung',
  STATION_OBS_MISSING: 'Keine Daten:',
  STATION_OBS_PAST: 'Gemessen',
  STATION_OBS_UPDATED: 'Messungen aktualisiert',
  STATION_OBS_WEATHER: 'Wetter',
  STATION_PEAK_GUST: 'Böe',
  STATION_POLLUTANTS: 'Schadstoffe',
  STATION_PRECIPITATION: 'Niederschlag',
  STATION_PRECIPITATION_24H: '24-h-Summe',
  STATION_PRESSURE_HIGH: 'Hoch',
  STATION_PRESSURE_LOW: 'Tief',
  STATION_REPORTING_DELAY: 'Verzögerung',
  STATION_REPORTING_TIME: 'Meldet alle',
  STATION_SWITCHER_OBS_VS_FCST: 'Messung und Vorhersage',
  STATION_SWITCHER_TEMP: 'Temperatur, Wind',
  STATION_SWITCHER_WIND: 'Wind im Einzelnen',
  STATION_TYPE: 'Art der Station',
  STATION_TYPE_AQI: 'Luftmessstation',
  STATION_TYPE_WEATHER: 'Wetterstation',
  STATION_WIND_GUST: 'Böen',
  AIRQ_INFO_BC: 'Ruß aus Dieselmotoren, Holzfeuern und anderer Verbrennung.',
  AIRQ_INFO_CO: 'Ein Gas, das bei Verbrennung mit zu wenig Luft entsteht, etwa in Motoren und Öfen.',
  AIRQ_INFO_CO2: 'Ein Gas, das beim Atmen und bei Verbrennung entsteht. Es erwärmt das Klima.',
  AIRQ_INFO_NO: 'Ein Gas aus Motoren und Kraftwerken. In der Luft wird es zu Stickstoffdioxid.',
  AIRQ_INFO_NO2: 'Ein Gas aus Verkehr und Kraftwerken, das die Atemwege reizt.',
  AIRQ_INFO_NOX: 'Stickstoffmonoxid und Stickstoffdioxid zusammen, meist aus dem Verkehr.',
  AIRQ_INFO_O3: 'Ein Gas, das im Sonnenlicht aus anderen Schadstoffen entsteht und die Atemwege reizt.',
  AIRQ_INFO_PM10: 'Teilchen unter 10 µm, etwa Staub, Pollen und Schimmel.',
  AIRQ_INFO_PM25: 'Teilchen unter 2,5 µm aus Rauch und Abgasen. Sie gelangen tief in die Lunge.',
  AIRQ_INFO_SO2: 'Ein Gas aus der Verbrennung von Kohle und Öl und aus Vulkanen, das die Atemwege reizt.',
  AIRQ_REC_PM_GOOD: 'Die Luft ist gut. Genieße deine Zeit im Freien.',
  AIRQ_REC_PM_MODERATE:
    'Besonders empfindliche Menschen sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_PM_UNHEALTHY_SENSITIVE:
    'Menschen mit Herz- oder Lungenkrankheiten, ältere Menschen und Kinder sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_PM_UNHEALTHY:
    'Menschen mit Herz- oder Lungenkrankheiten, ältere Menschen und Kinder sollten lange oder schwere Anstrengung im Freien vermeiden. Alle anderen sollten sie einschränken.',
  AIRQ_REC_PM_VERY_UNHEALTHY:
    'Menschen mit Herz- oder Lungenkrankheiten, ältere Menschen und Kinder sollten jede Anstrengung im Freien vermeiden. Alle anderen sollten lange oder schwere Anstrengung vermeiden.',
  AIRQ_REC_PM_HAZARDOUS:
    'Alle sollten jede Anstrengung im Freien vermeiden. Menschen mit Herz- oder Lungenkrankheiten, ältere Menschen und Kinder sollten drinnen bleiben.',
  AIRQ_REC_O3_GOOD: 'Die Luft ist gut. Genieße deine Zeit im Freien.',
  AIRQ_REC_O3_MODERATE:
    'Besonders empfindliche Menschen sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_O3_UNHEALTHY_SENSITIVE:
    'Menschen mit Lungenkrankheiten, Kinder, ältere Menschen und alle, die im Freien arbeiten, sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_O3_UNHEALTHY:
    'Menschen mit Lungenkrankheiten, Kinder, ältere Menschen und alle, die im Freien arbeiten, sollten lange oder schwere Anstrengung im Freien vermeiden. Alle anderen sollten sie einschränken.',
  AIRQ_REC_O3_VERY_UNHEALTHY:
    'Menschen mit Lungenkrankheiten, Kinder, ältere Menschen und alle, die im Freien arbeiten, sollten jede Anstrengung im Freien vermeiden. Alle anderen sollten lange oder schwere Anstrengung vermeiden.',
  AIRQ_REC_O3_HAZARDOUS:
    'Alle sollten jede Anstrengung im Freien vermeiden. Menschen mit Lungenkrankheiten, Kinder, ältere Menschen und alle, die im Freien arbeiten, sollten drinnen bleiben.',
  AIRQ_REC_NO2_GOOD: 'Die Luft ist gut. Genieße deine Zeit im Freien.',
  AIRQ_REC_NO2_MODERATE:
    'Besonders empfindliche Menschen sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_NO2_UNHEALTHY_SENSITIVE:
    'Menschen mit Asthma, Kinder und ältere Menschen sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_NO2_UNHEALTHY:
    'Menschen mit Asthma, Kinder und ältere Menschen sollten lange oder schwere Anstrengung im Freien vermeiden. Alle anderen sollten sie einschränken.',
  AIRQ_REC_NO2_VERY_UNHEALTHY:
    'Menschen mit Asthma, Kinder und ältere Menschen sollten jede Anstrengung im Freien vermeiden. Alle anderen sollten lange oder schwere Anstrengung vermeiden.',
  AIRQ_REC_NO2_HAZARDOUS:
    'Alle sollten jede Anstrengung im Freien vermeiden. Menschen mit Asthma, Kinder und ältere Menschen sollten drinnen bleiben.',
  AIRQ_REC_SO2_GOOD: 'Die Luft ist gut. Genieße deine Zeit im Freien.',
  AIRQ_REC_SO2_MODERATE:
    'Besonders empfindliche Menschen sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_SO2_UNHEALTHY_SENSITIVE:
    'Menschen mit Asthma, Kinder und ältere Menschen sollten lange oder schwere Anstrengung im Freien einschränken.',
  AIRQ_REC_SO2_UNHEALTHY:
    'Menschen mit Asthma, Kinder und ältere Menschen sollten lange oder schwere Anstrengung im Freien vermeiden. Alle anderen sollten sie einschränken.',
  AIRQ_REC_SO2_VERY_UNHEALTHY:
    'Menschen mit Asthma, Kinder und ältere Menschen sollten jede Anstrengung im Freien vermeiden. Alle anderen sollten lange oder schwere Anstrengung vermeiden.',
  AIRQ_REC_SO2_HAZARDOUS:
    'Alle sollten jede Anstrengung im Freien vermeiden. Menschen mit Asthma, Kinder und ältere Menschen sollten drinnen bleiben.',
  AIRQ_REC_CO_GOOD: 'Die Luft ist gut. Genieße deine Zeit im Freien.',
  AIRQ_REC_CO_MODERATE: 'Die Luft ist für fast alle in Ordnung.',
  AIRQ_REC_CO_UNHEALTHY_SENSITIVE:
    'Menschen mit Herzkrankheiten sollten schwere Anstrengung einschränken und stark befahrene Straßen meiden.',
  AIRQ_REC_CO_UNHEALTHY:
    'Menschen mit Herzkrankheiten sollten schwere Anstrengung und stark befahrene Straßen meiden.',
  AIRQ_REC_CO_VERY_UNHEALTHY:
    'Menschen mit Herzkrankheiten sollten jede Anstrengung vermeiden und sich von stark befahrenen Straßen fernhalten.',
  AIRQ_REC_CO_HAZARDOUS:
    'Menschen mit Herzkrankheiten sollten drinnen bleiben und sich ausruhen. Alle anderen sollten schwere Anstrengung vermeiden.',
} satisfies Record<keyof typeof english, string>;
