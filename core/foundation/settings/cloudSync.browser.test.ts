/*
 * Runs the settings sync against a test server, with three parties in play: `store.set` makes
 * changes on this device, `sendFromElsewhere` plays another device of the same account, and
 * `readAccount` shows what the account holds. `loadAndMergeSettingFromCloud` brings the account's
 * values here and `storeSettings` uploads the local ones; both answer whether they succeeded. A
 * value travels as `settings_<key>` beside its time of change in `settings_<key>_ts`, and most
 * cases turn on how these times compare. `setFaults` makes the server fail until it is called
 * without arguments.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { registerDevice } from '../alerts/pushNotifications';
import * as authParams from '../network/authParams';
import * as cloudSync from './cloudSync';
import * as http from '../network/http';
import { store } from './store';
import { recordTimezone } from '../user/sessionTracking';
import { checkConsent } from '../user/userConsent';
import { wait } from '../utils';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';

/** What another device of the same account sends. */
const sendFromElsewhere = (data: Record<string, unknown>) =>
  http.post('/users/settings', { data: { version: 4, data, storeTs: Date.now() } });

/**
 * The account's keys and times as the server holds them. `no-store` keeps a poll from seeing an
 * old answer, and the empty text of an account without settings becomes an empty object.
 */
async function readAccount(): Promise<Record<string, unknown>> {
  const { data } = await http.get<{ data: Record<string, unknown> } | ''>('/users/settings?storeTs=0', {
    cache: 'no-store',
  });
  return data ? data.data : {};
}

/** As a phone does at each start. */
async function registerForPush(): Promise<void> {
  // Grants the permission and delivers a token as soon as a listener for `registration` is there.
  // The timeout makes it arrive after `addListener` has returned, as an event would.
  const push = {
    checkPermissions: async () => ({ receive: 'granted' }),
    register: async () => {},
    addListener(event: string, listener: (payload: { value: string }) => void) {
      if (event === 'registration') setTimeout(listener, 0, { value: 'token' });
    },
  };
  vi.stubGlobal('Capacitor', { registerPlugin: () => push });
  await registerDevice();
  vi.unstubAllGlobals();
}

/**
 * Tells uploads from reads by the address: that of `readAccount` contains `storeTs` and is left
 * out, so polling the account does not disturb the count.
 */
function countUploads(): number {
  const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  return entries.filter(({ name }) => name.includes('/users/settings?') && !name.includes('storeTs')).length;
}

// Done once for the whole file. The sync therefore lives through all the tests, and `beforeEach`
// changes the user beneath it.
beforeAll(() => {
  localStorage.clear();
  authParams.init();
  http.init();
  cloudSync.init();
});

// Faults are lifted first, as one left by a failed test could stop the requests that follow. The
// timings are cleared last, so that the count of uploads starts at zero after the registration.
beforeEach(async () => {
  await setFaults();
  localStorage.clear();
  await registerUser();
  performance.clearResourceTimings();
});

describe('cloudSync', () => {
  test('sends a burst of changes once, and nothing that the account has', async () => {
    store.set('numDirection', !store.get('numDirection'));
    store.set('pickerMobileTimeout', '9', { forceChange: true });
    store.set('pickerMobileTimeout', '12');
    const isStored = async () => (await readAccount()).settings_pickerMobileTimeout;
    await expect.poll(isStored).toBe('12');
    // Two keys and three changes end in one upload that carries the last value, 12. The explicit
    // call that follows has nothing left to send: it succeeds and the count stays 1.
    await expect.poll(countUploads).toBe(1);
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(countUploads()).toBe(1);
  });

  // For single values the later time wins and a tie goes to this device: with a change here at T,
  // one elsewhere at T + 100 replaces it, while those at T - 100 and T do not.
  test.each([
    ['a later change of the account counts', 100, '3'],
    ['a later change here stays', -100, '6'],
    ['of equal times the change here stays', 0, '6'],
  ])('%s', async (_, laterMs, expected) => {
    const update = Date.now();
    store.set('pickerMobileTimeout', '6', { forceChange: true, update });
    await sendFromElsewhere({
      settings_pickerMobileTimeout: '3',
      settings_pickerMobileTimeout_ts: update + laterMs,
    });
    expect(await cloudSync.loadAndMergeSettingFromCloud()).toBe(true);
    expect(store.get('pickerMobileTimeout')).toBe(expected);
  });

  // The account's time lies a day ahead of this clock, so a change stamped with the plain current
  // time would look older and lose. In the second row the merge alters no value, yet the account's
  // time still has to be taken into account, or the 12 chosen next would not reach it.
  test.each([
    ['another', '3'],
    ['the same', '6'],
  ])('after %s choice of a device whose clock is ahead, a change here counts', async (_, theirs) => {
    store.set('pickerMobileTimeout', '6', { forceChange: true, update: 1000 });
    const ahead = Date.now() + 86_400_000;
    await sendFromElsewhere({ settings_pickerMobileTimeout: theirs, settings_pickerMobileTimeout_ts: ahead });
    await cloudSync.loadAndMergeSettingFromCloud();
    store.set('pickerMobileTimeout', '12');
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(await readAccount()).toMatchObject({ settings_pickerMobileTimeout: '12' });
  });

  test('what another tab has pinned stays when this one pins too', async () => {
    store.set('favOverlaysDesktop', ['wind']);
    // A frame of the same origin shares the storage but has its own window. Browsers send the
    // `storage` event to other windows than the one that wrote, so writing through the frame looks
    // like another tab.
    const tab = document.body.appendChild(document.createElement('iframe'));
    tab.contentWindow!.localStorage.setItem('settings_favOverlaysDesktop', '["wind","rain"]');
    await expect.poll(() => store.get('favOverlaysDesktop')).toEqual(['wind', 'rain']);
    tab.remove();
  });

  test('what another tab has unpinned a moment ago stays so when this one moves a layer', async () => {
    store.set('favOverlaysDesktop', ['wind', 'rain', 'temp']);
    await cloudSync.storeSettings();
    const settings_favOverlaysDesktop = ['wind', 'temp'];
    await sendFromElsewhere({
      settings_favOverlaysDesktop,
      settings_favOverlaysDesktop_ts: Date.now() + 1000,
    });
    const tab = document.body.appendChild(document.createElement('iframe'));
    const saved = JSON.stringify(settings_favOverlaysDesktop);
    tab.contentWindow!.localStorage.setItem('settings_favOverlaysDesktop', saved);
    // Set without an await after the frame has written, so the `storage` event has not arrived yet
    // and this tab still believes that `rain` is pinned. The upload has to find out that it only
    // changed the order: `rain` stays unpinned and `temp` comes before `wind`.
    store.set('favOverlaysDesktop', ['temp', 'rain', 'wind']);
    tab.remove();
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(await readAccount()).toMatchObject({ settings_favOverlaysDesktop: ['temp', 'wind'] });
  });

  // The account's `fr` is newer, which would be enough for an ordinary setting; `usedLang` is not
  // taken over.
  test('a device goes on in its own language', async () => {
    await sendFromElsewhere({ settings_usedLang: 'fr', settings_usedLang_ts: Date.now() + 1000 });
    await cloudSync.loadAndMergeSettingFromCloud();
    expect(store.get('usedLang')).toBe('en');
  });

  test('a start of the app is no change of how to be notified, which would undo an earlier one elsewhere', async () => {
    store.set('notifications', { frequencyDays: 3 });
    recordTimezone();
    await cloudSync.storeSettings();
    // Lies between the two starts, and the wait puts the second one after it. If that start
    // counted as a change, its later time would let 3 days win over the 1 day chosen elsewhere.
    const changedOffline = Date.now() + 1;
    await wait(10);
    recordTimezone();
    await cloudSync.storeSettings();
    await sendFromElsewhere({
      settings_notifications: { frequencyDays: 1 },
      settings_notifications_ts: changedOffline,
    });
    expect(await readAccount()).toMatchObject({ settings_notifications: { frequencyDays: 1 } });
  });

  test('a change whose upload failed is sent later, whatever came from elsewhere since', async () => {
    store.set('hourFormat', '12h', { forceChange: true });
    await setFaults({ fault: 500, path: '/users/settings' });
    expect(await cloudSync.storeSettings()).toBe(false);
    await setFaults();
    // Makes the change from elsewhere younger than the one that failed. An upload that took only
    // what is newer than the last merge would leave `hourFormat` behind.
    await wait(5);
    await sendFromElsewhere({ settings_numDirection: true, settings_numDirection_ts: Date.now() });
    await cloudSync.loadAndMergeSettingFromCloud();
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(await readAccount()).toMatchObject({ settings_hourFormat: '12h', settings_numDirection: true });
  });

  test('what two devices pin is pinned on both, and what one unpins is gone', async () => {
    store.set('favOverlaysMobile', ['wind', 'rain']);
    await cloudSync.storeSettings();
    // The other device knows nothing of what is pinned here now.
    store.set('favOverlaysMobile', ['wind', 'rain', 'temp']);
    await sendFromElsewhere({
      settings_favOverlaysMobile: ['rain', 'waves'],
      settings_favOverlaysMobile_ts: Date.now() + 1000,
    });
    // Merges as well as uploads. Measured against the last common list of `wind` and `rain`, the
    // other device dropped `wind` and added `waves`, and this one added `temp`, which gives
    // `rain`, `waves`, `temp` both here and in the account.
    expect(await cloudSync.storeSettings()).toBe(true);
    const merged = ['rain', 'waves', 'temp'];
    expect(store.get('favOverlaysMobile')).toEqual(merged);
    expect(await readAccount()).toMatchObject({ settings_favOverlaysMobile: merged });
  });

  // A list 1 ms younger may have been made without knowledge of the pin here, so both are joined
  // and `wind` survives. One that is 60 seconds younger counts as made with that knowledge, and
  // the missing `wind` as unpinned.
  test.each([
    ['at the same moment takes nothing away', 1, ['clouds', 'wind']],
    ['later counts', 60_000, ['clouds']],
  ])('a list that another device has made %s', async (_, laterMs, expected) => {
    store.set('favOverlaysMobile', ['wind']);
    expect(await cloudSync.storeSettings()).toBe(true);
    // Taken from the account and not from the clock here, so that the distance between the two
    // lists is exactly `laterMs`.
    const { settings_favOverlaysMobile_ts: time } = await readAccount();
    await sendFromElsewhere({
      settings_favOverlaysMobile: ['clouds'],
      settings_favOverlaysMobile_ts: Number(time) + laterMs,
    });
    await cloudSync.loadAndMergeSettingFromCloud();
    expect(store.get('favOverlaysMobile')).toEqual(expected);
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(await readAccount()).toMatchObject({ settings_favOverlaysMobile: expected });
  });

  test('what another device has unpinned stays so, though the answer to its pinning got lost here', async () => {
    store.set('favOverlaysMobile', ['wind', 'rain']);
    // The upload reaches the account and only its answer is lost: `storeSettings` reports a
    // failure, yet the account has the list, as the next read shows.
    await setFaults({ fault: 'cut off', path: '/users/settings?pr=' });
    expect(await cloudSync.storeSettings()).toBe(false);
    await setFaults();
    expect(await readAccount()).toMatchObject({ settings_favOverlaysMobile: ['wind', 'rain'] });
    // Noted before the load below but sent after it. The unpinning is thus younger than the upload
    // and older than the moment at which this device learned that the upload had arrived; it must
    // count all the same.
    const settings_favOverlaysMobile_ts = Date.now();
    await wait(5);
    await cloudSync.loadAndMergeSettingFromCloud();
    await sendFromElsewhere({ settings_favOverlaysMobile: ['rain'], settings_favOverlaysMobile_ts });
    await cloudSync.loadAndMergeSettingFromCloud();
    expect(store.get('favOverlaysMobile')).toEqual(['rain']);
  });

  test('a group that is shown in place of its pinned members can be unpinned', async () => {
    await sendFromElsewhere({
      settings_favPois: ['cams', 'wind', 'temp', 'new'],
      settings_favPois_ts: Date.now(),
    });
    await cloudSync.loadAndMergeSettingFromCloud();
    // Only what is shown changes: `stations` stands for the pinned `wind` and `temp`. When the
    // next list lacks `stations`, both members must leave the account, although neither was in the
    // list shown.
    store.set('favPois', ['cams', 'stations', 'new'], { doNotStore: true });
    store.set('favPois', ['cams', 'new']);
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(store.get('favPois')).toEqual(['cams', 'new']);
    expect(await readAccount()).toMatchObject({ settings_favPois: ['cams', 'new'] });
  });

  test('whoever pins a layer on a new device and then signs in adds that one alone', async () => {
    store.remove('user');
    localStorage.clear();
    // Plays the list that a new device shows by itself. Against it only `tide` is a choice of the
    // user, so `cities` must not reach the account, while `cams` stays because the account has it.
    store.set('favPois', ['cams', 'cities'], { doNotStore: true });
    store.set('favPois', ['tide', 'cams', 'cities']);
    await registerUser();
    await sendFromElsewhere({ settings_favPois: ['metars', 'cams'], settings_favPois_ts: 1000 });
    await setFaults({ fault: 503, path: '/users/settings' });
    await cloudSync.loadAndMergeSettingFromCloud();
    // The account could not be read, so there is nothing to merge with yet and the list stays as
    // the user left it.
    expect(store.get('favPois')).toEqual(['tide', 'cams', 'cities']);
    await setFaults();
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(store.get('favPois')).toEqual(['metars', 'tide', 'cams']);
    expect(await readAccount()).toMatchObject({ settings_favPois: ['metars', 'tide', 'cams'] });
  });

  test('a device whose clock is ahead does not win over what others change later', async () => {
    // Only `Date` runs an hour ahead; timers stay real, so requests and delays go on as usual. The
    // time that reaches the account must nevertheless lie less than 10 seconds ahead of the real
    // clock.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
    await readAccount();
    store.set('hourFormat', '12h', { forceChange: true });
    await cloudSync.storeSettings();
    vi.useRealTimers();
    const { settings_hourFormat_ts: time } = await readAccount();
    expect(Number(time) - Date.now()).toBeLessThan(10_000);
    await readAccount();
  });

  test('what a version before has noted for the account reaches it', async () => {
    const { id } = store.get('user')!;
    localStorage.clear();
    // Three ways of noting a change, each of which must end in the account with its own time.
    // `hourFormat` changed at 2000, after the 1000 at which it was last taken, and is due, whereas
    // `numDirection` has equal times and is not. `metarsRAW` waits under the user's id, and
    // `favPois` has a record of its own.
    const saved = {
      settings_hourFormat: '12h',
      settings_hourFormat_ts: 2000,
      settings_numDirection: true,
      settings_numDirection_ts: 1000,
      syncedSettings: { userId: id, taken: { hourFormat: 1000, numDirection: 1000 } },
      waitingSettings: { [id]: { settings_metarsRAW: true, settings_metarsRAW_ts: 3000 }, 7: {} },
      [`changes/${id}/settings/4000/favPois`]: {
        userId: id,
        place: 'settings',
        key: 'favPois',
        time: 4000,
        before: [],
        value: ['tide'],
      },
    };
    for (const [key, value] of Object.entries(saved)) localStorage.setItem(key, JSON.stringify(value));
    await cloudSync.storeSettings();
    await cloudSync.loadAndMergeSettingFromCloud();
    // Compares the whole account, which also proves that `numDirection` was not sent.
    await expect.poll(readAccount).toEqual({
      settings_hourFormat: '12h',
      settings_hourFormat_ts: 2000,
      settings_metarsRAW: true,
      settings_metarsRAW_ts: 3000,
      settings_favPois: ['tide'],
      settings_favPois_ts: 4000,
    });
  });

  test('a value removed elsewhere is removed here, and one that this version does not know is left', async () => {
    store.set('homeLocation', { lat: 1, lon: 2 });
    const later = Date.now() + 50;
    // A null with a later time is a removal, not a missing value. `sundial` is no value of
    // `hourFormat`: the store must refuse it, and the next upload must not overwrite it in the
    // account.
    await sendFromElsewhere({
      settings_homeLocation: null,
      settings_homeLocation_ts: later,
      settings_hourFormat: 'sundial',
      settings_hourFormat_ts: later,
    });
    await cloudSync.loadAndMergeSettingFromCloud();
    expect(store.get('homeLocation')).toBeNull();
    expect(store.get('hourFormat')).toBe('12h');
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(await readAccount()).toMatchObject({
      settings_homeLocation_ts: later,
      settings_hourFormat: 'sundial',
    });
  });

  // The account's time of 1000 ms is far older than the moment at which the app filled in its own
  // value. The account can only win if a value that nobody chose does not count as a fresh change.
  test.each([
    [
      'consent',
      () => checkConsent({}),
      { version: '2023/11', timestamp: 9, analytics: false, explicit: true },
    ],
    ['notifications', registerForPush, { sendToMobile: true, sendToEmail: true, frequencyDays: 1 }],
  ] as const)(
    'the %s that the app has set by itself gives way to that of the account',
    async (key, set, own) => {
      store.remove(key);
      localStorage.clear();
      await set();
      expect(store.get(key)).toBeTruthy();
      await sendFromElsewhere({ [`settings_${key}`]: own, [`settings_${key}_ts`]: 1000 });
      await cloudSync.loadAndMergeSettingFromCloud();
      expect(store.get(key)).toEqual(own);
    },
  );

  test('what a session could not send before its end is sent once its user is back', async () => {
    const user = store.get('user')!;
    await setFaults({ fault: 500, path: '/users/settings' });
    store.set('hourFormat', '12h', { forceChange: true });
    // The change is still unsent as the session ends, so it has to be kept for this user. Setting
    // the same user again and loading is enough to send it; no further change is made.
    store.remove('user');
    await setFaults();
    store.set('user', user);
    await cloudSync.loadAndMergeSettingFromCloud();
    await expect.poll(readAccount).toMatchObject({ settings_hourFormat: '12h' });
  });

  test('the next user of the device gets their own settings', async () => {
    const ahead = Date.now() + 86_400_000;
    store.set('pickerMobileTimeout', '6', { forceChange: true });
    // Stamped a day ahead, so that this time would beat anything the next user does if it were
    // kept for them.
    store.set('hourFormat', '12h', { forceChange: true, update: ahead });
    await cloudSync.loadAndMergeSettingFromCloud();
    await cloudSync.storeSettings();
    // The session ends by itself.
    store.remove('user');
    // Made while nobody is signed in, so it belongs to whoever signs in next and ends up in their
    // account.
    store.set('metarsRAW', true, { forceChange: true });
    // As an upload that was still due does.
    await cloudSync.storeSettings();
    await registerUser();
    await sendFromElsewhere({ settings_pickerMobileTimeout: '3', settings_pickerMobileTimeout_ts: 1000 });
    await cloudSync.loadAndMergeSettingFromCloud();
    expect(store.get('pickerMobileTimeout')).toBe('3');
    // The former user's 12h is gone, while the change made between the sessions remains. The 3
    // above came in although its time of 1000 is far older than that of the former user's 6.
    expect([store.get('hourFormat'), store.get('metarsRAW')]).toEqual(['24h', true]);
    await cloudSync.storeSettings();
    expect(Object.keys(await readAccount()).filter((key) => !key.endsWith('_ts'))).toEqual([
      'settings_pickerMobileTimeout',
      'settings_metarsRAW',
    ]);
    // The new user's own choice must be sent even though the former one's time for this key lies a
    // day ahead.
    store.set('hourFormat', '12h');
    await cloudSync.storeSettings();
    expect(await readAccount()).toMatchObject({ settings_hourFormat: '12h' });
  });

  test('who signs in after somebody has pinned a layer beside those of a former user gets that one alone', async () => {
    store.set('favOverlaysMobile', ['wind', 'rain']);
    await cloudSync.storeSettings();
    store.remove('user');
    // Compared with the former user's list this adds `temp` and drops `wind`. Only the addition
    // passes to the next user; `rain` was the former user's and stays out.
    store.set('favOverlaysMobile', ['rain', 'temp']);
    await registerUser();
    await cloudSync.loadAndMergeSettingFromCloud();
    expect(await cloudSync.storeSettings()).toBe(true);
    expect(store.get('favOverlaysMobile')).toEqual(['temp']);
    expect(await readAccount()).toMatchObject({ settings_favOverlaysMobile: ['temp'] });
  });

  test('who signs in while the account is busy gets nothing of the former user, then or later', async () => {
    store.set('homeLocation', { lat: 50, lon: 14 });
    store.set('favOverlaysMobile', ['wind', 'rain']);
    await cloudSync.storeSettings();
    store.remove('user');
    await registerUser();
    const own = { settings_favOverlaysMobile: ['rain', 'temp'], settings_favOverlaysMobile_ts: 1000 };
    await sendFromElsewhere(own);
    await setFaults({ fault: 503, path: '/users/settings' });
    await cloudSync.loadAndMergeSettingFromCloud();
    // The former user's values have to go even though the new account cannot be read yet: waiting
    // for a successful load would show them to somebody else.
    expect([store.get('homeLocation'), store.get('favOverlaysMobile')]).toEqual([null, []]);
    store.set('favOverlaysMobile', ['waves']);
    expect(await cloudSync.storeSettings()).toBe(false);
    await setFaults();
    // Whoever comes back to the app makes it ask again.
    for (const isVisible of [false, true]) store.set('visibility', isVisible);
    // The account's own two followed by `waves`, which was pinned while the server refused.
    // Neither `wind` nor the home location of the former user may turn up.
    const pinned = ['rain', 'temp', 'waves'];
    await expect.poll(readAccount).toMatchObject({ settings_favOverlaysMobile: pinned });
    expect(await readAccount()).not.toHaveProperty('settings_homeLocation');
    expect(store.get('favOverlaysMobile')).toEqual(pinned);
  });

  // The first user leaves `metarsRAW` on and `numDirection` off; the second turns `numDirection`
  // on before their account was ever read. That change must stay with the second user, and neither
  // may see the other's values, whichever of them is signed in at the end.
  test.each([
    ['the next user', false, { metarsRAW: false, numDirection: true }],
    ['the former one', true, { metarsRAW: true, numDirection: false }],
  ])(
    'what two users have changed before the account of the second could be read stays apart for %s',
    async (_, isFormer, expected) => {
      const former = { user: store.get('user')!, userToken: store.get('userToken')! };
      store.set('metarsRAW', true, { forceChange: true });
      store.set('numDirection', false, { forceChange: true });
      await cloudSync.loadAndMergeSettingFromCloud();
      await cloudSync.storeSettings();
      store.remove('user');
      await registerUser();
      await setFaults({ fault: 500, path: '/users/settings' });
      expect(await cloudSync.loadAndMergeSettingFromCloud()).toBe(false);
      await setFaults();
      store.set('numDirection', true);
      await cloudSync.storeSettings();
      if (isFormer) {
        // The token comes before the user, so that whatever reacts to the change of user finds the
        // token that belongs to it.
        store.set('userToken', former.userToken);
        store.set('user', former.user);
      }
      await cloudSync.loadAndMergeSettingFromCloud();
      expect({ metarsRAW: store.get('metarsRAW'), numDirection: store.get('numDirection') }).toEqual(
        expected,
      );
    },
  );
});
