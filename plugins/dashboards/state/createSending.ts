import { broadcast, plugins, pluginsCtrl, user, utils } from '@kovraCore';
import { onDestroy } from 'svelte';
import { Action, watchPresence } from '../../shared/state/action/index';
import { describeDrafts, takeUpDraft } from './formDrafts';
import type { DashboardsParams } from './navigation';

interface Form<Sent> {
  /** Such forms are sent each for itself; what is there already is changed by one at a time. */
  makesNew?: boolean;
  /** Leaves it for what was sent. */
  goOn: (sent: Sent) => void;
}

/** What is there without the form: the item that a dashboard was made for, which is still to be added, or the dashboard. */
function findRest(left: DashboardsParams) {
  const { mode = 'view', payload, dashboardId } = left;
  if (mode === 'create' && payload) return { ...left, mode: 'add_item' };
  return mode === 'view' || mode === 'edit' ? { dashboardId } : undefined;
}

/**
 * For the form that is being created; no other that is open with it has its name. It ends with the answer: whoever has left
 * it meanwhile stays where they went, and does not come back to it. Where the session has ended, it is sent once more as soon
 * as its user has signed in again, wherever they are.
 */
export function createSending<Sent>(name: string, { makesNew, goOn }: Form<Sent>): Action {
  const isPresent = watchPresence('dashboards');
  const key = `form ${name}`;
  const id: string = takeUpDraft(key, () => id) ?? utils.generateUuidV4();
  const isKept = ({ drafts }: DashboardsParams) => drafts?.[key] === id;
  return Action.ofForm<Sent>(`dashboards ${makesNew ? id : name}`, {
    isSeen: isPresent,
    onDone(sent) {
      // After a sign-in the pane may still be loading what the form needs to show.
      if (plugins.dashboards.isOpen && isKept({ drafts: describeDrafts() })) goOn(sent);
      else pluginsCtrl.forgetScreen('dashboards', isKept, findRest);
    },
    leaveToSignIn: user.leaveToSignIn,
  });
}

/** For a form that changes what others may have deleted: then it could not be saved. */
export function createSaving<Saved>(name: string, form: Form<Saved>): Action {
  const saving = createSending(name, form);
  onDestroy(() => saving.error && broadcast.emit('refreshDashboards'));
  return saving;
}
