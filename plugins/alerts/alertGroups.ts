import { utils } from '@kovraCore';
import type { AlertRecord } from '../shared/alerts/alert-record/index';

/** The alerts of one place. */
export interface AlertGroup {
  key: string;
  lat: number;
  lon: number;
  priority: number;
  locationName: string;
  alerts: AlertRecord[];
}

const priorityStep = 10_000;

/** A hair west of Greenwich is no other place than a hair east of it. */
const toKey = (degrees: number) => degrees.toFixed(2).replace('-0.00', '0.00');

/** The highest priority first; of equal ones, the last in the list. */
export function groupAlerts(alerts: readonly AlertRecord[]): AlertGroup[] {
  const groups = new Map<string, AlertGroup>();
  for (const alert of alerts) {
    const [lat, lon] = [Number(alert.lat), Number(alert.lon)];
    const key = `${toKey(lat)}/${toKey(lon)}`;
    const group = groups.get(key) ?? { key, lat, lon, priority: 0, locationName: '', alerts: [] };
    const name = alert.locationName ?? '';
    if (name.length > group.locationName.length) group.locationName = name;
    group.priority = Math.max(group.priority, alert.priority ?? 0);
    group.alerts.push(alert);
    groups.set(key, group);
  }
  return [...groups.values()].sort((a, b) => a.priority - b.priority).reverse();
}

export function searchGroups(groups: AlertGroup[], search: string): AlertGroup[] {
  return search.length < 2
    ? groups
    : groups.filter(({ locationName }) => utils.isPartOfName(search, locationName));
}

/** The priorities that put the group at `from` right above the one at `to`; only those that change. */
export function planMove(
  groups: readonly AlertGroup[],
  from: number,
  to: number,
): [AlertGroup, priority: number][] {
  const [moved, above, below] = [groups[from], groups[to - 1], groups[to]];
  if (!moved || !below || moved === below || moved === above) return [];
  if (!above) return [[moved, below.priority + priorityStep]];
  const mean = (above.priority + below.priority) / 2;
  if (mean < above.priority && mean > below.priority) return [[moved, mean]];

  // There is no room between equal neighbours, so those above make it.
  let priority = below.priority + priorityStep;
  const plan: [AlertGroup, priority: number][] = [[moved, priority]];
  for (const group of groups.slice(0, to).reverse()) {
    if (group === moved) continue;
    if (group.priority > priority) break;
    priority += priorityStep;
    plan.push([group, priority]);
  }
  return plan;
}
