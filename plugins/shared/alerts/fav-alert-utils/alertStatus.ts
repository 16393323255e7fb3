import { alerts, semaphore, userAlerts, utils, type userAlertsEnums } from '@kovraCore';
import { glyphs } from '../../ui/glyph/index';
import type { AlertRecord } from '../alert-record/index';

/** `unknown` while it can't be told whether the alert is triggered. */
type AlertStatus = userAlertsEnums.AlertStatus | 'unknown';

export type AlertWithStatus = AlertRecord & {
  status: AlertStatus;
  timestamps: number[];
  /** Its times can't be had: it stands as it was known before. */
  isUnchecked?: boolean;
};

export interface SortedAlerts {
  /** Of all alerts, each once and ascending. */
  triggeredTimestamps: number[];
  sortedAlerts: AlertWithStatus[];
}

export const alertStatusIcons: Record<AlertStatus, string> = {
  triggered: glyphs.bell,
  unknown: glyphs.exclamation,
  normal: glyphs.bellOutline,
  suspended: glyphs.bellOff,
};

/** Marks alerts that are triggered, and their times. */
export const triggeredColor = '#73c1ff';

const statusOrder: AlertStatus[] = ['triggered', 'unknown', 'normal', 'suspended'];

async function loadTriggerTimes(alert: AlertRecord): Promise<number[]> {
  if (alert.suspended || !alerts.isForecastAlert(alert)) return [];
  const answer = await userAlerts.getAlertTimestamps<{ timestamps?: unknown } | null>(alert.id);
  if (!Array.isArray(answer?.timestamps)) throw new Error('alerts: expected a list of times as the answer');
  return answer.timestamps.filter(utils.isValidNumber);
}

/** A warning stays until it is known to be over. That nothing was to be feared says nothing about now. */
function describeUnchecked(alert: AlertRecord, former: AlertWithStatus | undefined): AlertWithStatus {
  const isWarning =
    former?.status === 'triggered' && JSON.stringify(former.conditions) === JSON.stringify(alert.conditions);
  return {
    ...alert,
    status: isWarning ? 'triggered' : 'unknown',
    timestamps: isWarning ? former.timestamps : [],
    isUnchecked: true,
  };
}

/** The triggered first, the suspended last. `former` is what was known of the alerts until now. */
export async function sortAlertsByStatus(
  list: readonly AlertRecord[],
  former?: SortedAlerts,
  loadTimes = loadTriggerTimes,
): Promise<SortedAlerts> {
  const sortedAlerts = await Promise.all(
    list.map(async (alert): Promise<AlertWithStatus> => {
      try {
        const timestamps = await loadTimes(alert);
        const status = alert.suspended ? 'suspended' : timestamps.length ? 'triggered' : 'normal';
        return { ...alert, status, timestamps };
      } catch {
        return describeUnchecked(
          alert,
          former?.sortedAlerts.find(({ id }) => id === alert.id),
        );
      }
    }),
  );
  sortedAlerts.sort((a, b) => statusOrder.indexOf(a.status) - statusOrder.indexOf(b.status));
  const times = new Set(sortedAlerts.flatMap(({ timestamps }) => timestamps));
  return { triggeredTimestamps: [...times].sort((a, b) => a - b), sortedAlerts };
}

/** Whether the times of any can't be had: to ask again may help. */
export const lacksTimes = (alerts: SortedAlerts | undefined): boolean =>
  Boolean(alerts?.sortedAlerts.some(({ isUnchecked }) => isUnchecked));

/** Hundreds of requests at once would hold up all others, and the last of them would count as stalled. */
const countingSlots = new semaphore.Semaphore(4);

async function loadInTurn(alert: AlertRecord): Promise<number[]> {
  await countingSlots.enter();
  return loadTriggerTimes(alert).finally(() => countingSlots.exit());
}

export interface TriggeredCount extends SortedAlerts {
  count: number;
  /** False where some could not be checked: there may be more. */
  isWhole: boolean;
}

/**
 * Of all alerts of the signed-in user, or of those that this device knows; fails where it has never been told of any.
 * `former` is the count until now.
 */
export async function countTriggeredAlerts(former?: TriggeredCount): Promise<TriggeredCount> {
  let isListed = true;
  const list = await userAlerts.getAlerts().catch(async (error: unknown) => {
    if (!(await userAlerts.wereEverTold())) throw error;
    isListed = false;
    return userAlerts.readKnownAlerts();
  });
  const sorted = await sortAlertsByStatus(list, former, loadInTurn);
  const count = sorted.sortedAlerts.filter(({ status }) => status === 'triggered').length;
  return { ...sorted, count, isWhole: isListed && !lacksTimes(sorted) };
}
