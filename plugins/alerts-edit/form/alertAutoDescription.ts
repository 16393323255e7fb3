/*
 * Turns an alert's form into the text of its notification. A live form is handed over by its
 * services alone; any other goes condition by condition through `describe`, and the parts that
 * aren't empty are joined with "; ". Labels and units are looked up during the call, so the result
 * is plain text in the language and units of that moment.
 */
import { metrics, rootScope, trans, utils, type Metric, type userAlertsEnums } from '@kovraCore';
import type { AlertCondition, PollenKey, Range } from '../../shared/alerts/alert-record/index';
import { enabledServicesText } from '../../shared/alerts/live-alert-services/index';
import { followUnits } from '../../shared/state/live-metric/index';
import { listActiveConditions, type AlertForm } from './AlertForm';

function writeRange({ from, to }: Range, metric: Metric): string {
  followUnits();
  return `${metric.convertNumber(from)} - ${metric.convertNumber(to)} ${metric.metric}`;
}

function writeDirections(directions: userAlertsEnums.Direction[]): string {
  const { t } = trans;
  // Only the count decides: eight entries become the word for all, while `['N', 'S']` gives two
  // names with a bare comma between them.
  const names =
    directions.length === 8 ? t.ALL.toLowerCase() : directions.map((name) => t[`DIRECTION_${name}`]).join();
  return trans.writeLabel(trans.writeInline(t.DIRECTIONS)) + names;
}

function describe(condition: AlertCondition): string {
  const { t } = trans;
  switch (condition.type) {
    case 'aqi':
      return utils.template(t.ALERT_AQI_DESCRIPTION, { ...condition.rangeAqi });
    case 'cloudiness':
      return `${trans.writeLabel(t.CLOUDS2)}${condition.cloudCoverage.map((code) => t[`ALERT_CLOUDS_${code}`]).join(', ')}`;
    case 'freshSnow':
      return `${trans.writeLabel(t.NEWSNOW)}${writeRange(condition.rangeCentimeters, metrics.snow)}`;
    case 'pollen': {
      // Going through the products rather than the condition gives the names the products' order,
      // and a pollen that the condition lacks counts as not enabled.
      const names = Object.entries(rootScope.pollenProducts)
        .filter(([key]) => condition.pollens[key as PollenKey]?.enabled)
        .map(([, { titleShort }]) => t[titleShort]);
      // With no pollen enabled the empty text is filtered out later, so no label stands without
      // names.
      return names.length ? `${trans.writeLabel(t.ALERT_POLLEN)}${names.join(', ')}` : '';
    }
    case 'rainfall':
      return `${trans.writeLabel(t.JUST_RAIN)}${writeRange(condition.rangeMillimeters, metrics.rain)} / ${condition.hours} ${t.HOURS_SHORT}`;
    case 'swell':
      return `${trans.writeLabel(t.SWELL)}${writeRange(condition.rangeSwellMeters, metrics.waves)}, ${writeDirections(condition.directions)}`;
    case 'temperature':
      return `${trans.writeLabel(t.TEMP)}${writeRange(condition.rangeKelvin, metrics.temp)}`;
    case 'wind':
      return `${trans.writeLabel(t.WIND)}${writeRange(condition.rangeWindMetersPerSecond, metrics.wind)}, ${writeDirections(condition.directions)}`;
    case 'time':
      return '';
  }
}

/** The text of the notification, unless the user writes one. */
export const alertAutoDescription = (form: AlertForm): string =>
  form.type === 'live'
    ? enabledServicesText(form.services)
    : listActiveConditions(form).map(describe).filter(Boolean).join('; ');
