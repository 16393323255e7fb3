import { broadcast, plugins, pluginsCtrl, user, utils } from '@kovraCore';
import { onDestroy, onMount } from 'svelte';
import { Action, watchPresence } from '../../shared/state/action/index';
import { describeDrafts, takeUpDraft } from './formDrafts';
import type { DashboardsParams } from './navigation';

interface Form<Sent> {
  /** Such forms are sent each for itself; what is there already is changed by one at a time. */
  makesNew?: boolean;
  /** Sends it as it stands. */
  submit: () => unknown;
  /** Leaves it for what was sent. */
  goOn: (sent: Sent) => void;
}

/** Those that the end of a session has stopped, and that come back now that their user is signed in again. */
const due = new Set<string>();

/** A dashboard is made for an item, which is still to be added. */
const findOffer = (left: DashboardsParams) =>
  left.mode === 'create' && left.payload ? { ...left, mode: 'add_item' } : undefined;

/**
 * For the form that is being created; no other that is open with it has its name. It ends with the answer: whoever has left
 * it meanwhile stays where they went, and does not come back to it. Where the session has ended, it is sent once its user has
 * signed in again: as soon as they are back there, or at once where they have closed it.
 */
export function createSending<Sent>(name: string, { makesNew, submit, goOn }: Form<Sent>): Action {
  const isPresent = watchPresence('dashboards');
  const key = `form ${name}`;
  const id: string = takeUpDraft(key, () => id) ?? utils.generateUuidV4();
  const isKept = ({ drafts }: DashboardsParams) => drafts?.[key] === id;
  const submitIfDue = () => void (isPresent() && due.delete(id) && submit());
  onMount(() => {
    submitIfDue();
    // It may have been there while the pane was still moving out.
    const listener = broadcast.on('pluginOpened', submitIfDue);
    return () => broadcast.off(listener);
  });
  return Action.ofForm<Sent>(`dashboards ${makesNew ? id : name}`, {
    isSeen: isPresent,
    onDone(sent) {
      if (isPresent()) goOn(sent);
      else pluginsCtrl.forgetScreen('dashboards', isKept, findOffer);
    },
    leaveToSignIn(error, sendAgain) {
      const comesBack = () =>
        (plugins.dashboards.isOpen && isKept({ drafts: describeDrafts() })) ||
        pluginsCtrl.hasStepTo('dashboards', isKept);
      return user.leaveToSignIn(error, async () => void (comesBack() ? due.add(id) : await sendAgain()));
    },
  });
}

/** For a form that changes what others may have deleted: then it could not be saved. */
export function createSaving<Saved>(name: string, form: Form<Saved>): Action {
  const saving = createSending(name, form);
  onDestroy(() => saving.error && broadcast.emit('refreshDashboards'));
  return saving;
}
