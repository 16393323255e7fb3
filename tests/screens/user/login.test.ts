/*
 * Signs users in, registers them and ends their sessions, and checks that what they had begun is
 * neither lost nor shown to somebody else. The early tests drive the login form on a fake phone
 * host, with its providers, password saving and error messages. The later ones start from a form
 * or a button that needs an account, let the sign-in come between, and check that the action is
 * then finished or dropped. Sessions are ended by a request from the test process, so the page
 * learns of it only when the server refuses something.
 */
import type { Locator, Page, Route } from 'playwright';
import { expect, inject, test } from 'vitest';
import { chooseInStarMenu } from '../../support/chooseInStarMenu';
import { dragFinger } from '../../support/dragFinger';
import { installFakeHost, readHostCalls, type HostAnswer } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests, waitLonger } from '../../support/holdRequests';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';

type Core = typeof import('@kovraCore');

/**
 * Used as the content of the files that two tests upload.
 */
const point = '{"type":"Point","coordinates":[7,46]}';
const generalFailure = 'There was an error. Please try it again later.';

/** The app in a phone's host, as a build that is registered with the providers. */
async function openOnHost(platform: 'android' | 'ios', answers: Record<string, HostAnswer>) {
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone', async (page) => {
    await installFakeHost(page, platform, answers);
    // The word of a sign-in goes by itself.
    await page.addInitScript(waitLonger, 3000);
  });
  await waitUntilDrawn(app);
  // The providers' ids are put into the shared settings object before login() opens the form. They
  // come back in the host's calls: 'phone' for Google and 'apple' for Apple in the iOS test.
  await app.page.evaluate(() => {
    const { signInSettings, user } = K as unknown as Core;
    Object.assign(signInSettings, {
      appleServiceId: 'apple',
      googleClientIds: { android: 'droid', ios: 'phone' },
    });
    user.login();
  });
  return app;
}

/**
 * Serves the registration as well, where "Confirm Password" would also match without exact. Enter
 * goes to the password field, which was filled last, and submits the form it stands in.
 */
async function signIn(page: Page, email: string, password: string) {
  await page.getByLabel('Email Address').fill(email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.keyboard.press('Enter');
}

const readEmail = (page: Page) => page.evaluate(() => (K as unknown as Core).user.getEmail());
/**
 * Waits for the pane to leave the DOM, not merely to be hidden.
 */
const waitUntilClosed = (page: Page) => page.locator('#plugin-login').waitFor({ state: 'detached' });

test('on iOS every failure is told, and only a password that signed in is offered for saving', async () => {
  const { email, password } = await createUser();
  // Differs from the address of the password account, so that the e-mail read later tells which of
  // the two sign-ins took effect.
  const appleEmail = `apple.${email}`;
  const { page, complaints, close } = await openOnHost('ios', {
    'SocialLogin.login': { refuse: {} },
    'SignInWithApple.authorize': { yield: { response: { email: appleEmail } } },
  });
  const failure = page.locator('#plugin-login').getByRole('alert');
  const readFailure = () => failure.innerText();

  await signIn(page, email, '');
  await page.getByText("This field can't be empty").waitFor();
  await signIn(page, email, 'Mistyped1');
  await expect.poll(readFailure).toBe('Wrong e-mail address or password.');
  // The failed attempt leaves the password in its field. The rounds below rely on that: they tap
  // the submit button without filling in anything.
  expect(await page.inputValue('#password')).toBe('Mistyped1');
  expect(await findBarriers(page)).toEqual([]);

  const markup =
    '<b onclick="x()">No</b> <a href="javascript:x()">way</a><script>x()</script><img src=x onerror=x()>';
  // An answer of 200 that lacks the rest of a login still counts as a failure. A 403 has its
  // message shown, reduced to harmless tags without attributes. The body of a 500 is not shown,
  // only logged.
  for (const [answer, shown] of [
    [{ status: 200, json: { authHash: 'only' } }, generalFailure],
    [{ status: 403, json: { message: markup } }, '<b>No</b> <a>way</a>'],
    [{ status: 500, body: 'Cannot handle password=Mistyped1' }, generalFailure],
  ] as const) {
    // With times: 1 each route serves a single request, so no round is answered by the one before.
    await page.route('**/api/login*', (route) => route.fulfill(answer), { times: 1 });
    await Promise.all([page.waitForResponse('**/api/login*'), page.tap('#submitLogin')]);
    await expect.poll(() => failure.innerHTML()).toContain(shown);
    expect(await failure.locator('script, img').count()).toBe(0);
  }
  // The body said password=Mistyped1, and the log must carry it with the value masked.
  await expect
    .poll(() => complaints.join())
    .toContain('login failed, response="Cannot handle password=***", status=500');
  expect(complaints.join()).not.toContain('Mistyped1');

  await page.getByRole('button', { name: 'Log in with Google' }).tap();
  await page.getByText('Failed to login with Google.').waitFor();
  expect(await readHostCalls(page, 'SocialLogin.initialize')).toEqual([{ google: { iOSClientId: 'phone' } }]);

  // Awaited from before the tap, so the request cannot slip by. The nonce sent to the account
  // server must be the same one that the host's Apple dialog received.
  const request = page.waitForRequest('**/auth/apple/app*');
  await page.getByRole('button', { name: 'Log in with Apple' }).tap();
  const { nonce } = (await request).postDataJSON() as { nonce: string };
  await waitUntilClosed(page);
  await expect.poll(() => readEmail(page)).toBe(appleEmail);
  expect(nonce).toMatch(/^[\w.-]{16}$/);
  expect(await readHostCalls(page, 'SignInWithApple.authorize')).toMatchObject([
    { clientId: 'apple', nonce },
  ]);
  // Neither the failed attempts nor the sign-in with Apple may have offered a password for saving.
  // This has to be checked before the password sign-in below, which does.
  expect(await readHostCalls(page, 'KovraSavePassword.promptDialog')).toEqual([]);

  await page.evaluate(() => (K as unknown as Core).user.login());
  await signIn(page, email, password);
  await waitUntilClosed(page);
  await expect
    .poll(() => readHostCalls(page, 'KovraSavePassword.promptDialog'))
    .toEqual([{ username: email, password }]);
  // Stringifying both storages covers their keys and values, so the password may appear in
  // neither, whatever the entry is called.
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toContain(password);
  await close();
});

test('on Android without Google services one registers, and is signed out by deleting the account', async () => {
  // Exists beforehand, so that its address and username are refused in the registration.
  const taken = await createUser();
  const { page, complaints, close } = await openOnHost('android', {
    'KovraServicesPlugin.getGoogleServicesAvailability': { yield: { status: 'denied' } },
  });
  // Without Google services the host cannot sign in with Google, so the form has a link to the web
  // sign-in in place of a button.
  const webSignIn = new URL(
    (await page.getByRole('link', { name: 'Log in with Google' }).getAttribute('href'))!,
  );
  expect(webSignIn.searchParams.get('targetMobile')).toBe('true');
  // The way back has to carry the map's position from the address the app was opened with, here
  // latitude 50.0.
  expect(webSignIn.searchParams.get('redirectUrl')).toMatch(/#.*\?.*50\.0/);
  // The name matches as a part, so this lists the buttons of all providers. Google is missing
  // because it is a link here.
  expect(await page.getByRole('button', { name: 'Log in with' }).allInnerTexts()).toEqual([
    'Log in with Facebook',
  ]);
  expect(await page.getByRole('button', { name: 'Facebook' }).isDisabled()).toBe(true);

  const email = page.getByLabel('Email Address');
  // Waiting for the address proves that it was carried over to the registration; the password is
  // not, as the check after the first call shows.
  const goToRegistration = async () => {
    await page.getByTestId('login-register-now').tap();
    await page.waitForURL(/#\/register/);
    await expect.poll(() => email.inputValue()).toBe(taken.email);
  };
  await email.fill(taken.email);
  await page.getByLabel('Password', { exact: true }).fill('Password1');
  await goToRegistration();
  expect(await page.getByLabel('Password', { exact: true }).inputValue()).toBe('');
  await email.press('Escape');
  // Calls the handler of Android's back button directly. It leads from the registration back to
  // the login, and the address typed is kept.
  await page.evaluate(() => (K as unknown as Core).mobileUtils.onAndroidBackButton());
  await page.waitForURL(/#\/login/);
  await expect.poll(() => email.inputValue()).toBe(taken.email);
  await goToRegistration();
  await page.getByLabel('Username').fill(taken.username);
  // Filled once only: signIn below leaves this field alone, and it has to match the password in
  // both attempts.
  await page.getByLabel('Confirm Password').fill('Password1');
  await page.getByText('This username is already taken').waitFor();
  expect(await findBarriers(page)).toEqual([]);
  // Dropping the first character makes the name a new one. The quotation marks belong to it and
  // must come out unchanged on the profile page.
  const username = `"${taken.username.slice(1)}"`;
  await page.getByLabel('Username').fill(username);
  await signIn(page, taken.email, 'Password1');
  await page.getByText('There is already an account').waitFor();
  await signIn(page, `new.${taken.email}`, 'Password1');
  await page.getByText('You have successfully logged in!').waitFor();
  // openOnHost has stretched the page's waits so that the message of success can be seen. Ending
  // them lets the form close.
  await page.evaluate(() => endWaits());
  await waitUntilClosed(page);
  expect(await readHostCalls(page, 'KovraSavePassword.promptDialog')).toEqual([]);
  // Counts the event's name in the text of all logged calls, whatever their shape. With no match
  // yet the result is undefined, and the poll goes on.
  const countRegistrations = async () =>
    JSON.stringify(await readHostCalls(page, 'AppsFlyerPlugin.logEvent')).match(/af_complete_registration/g)
      ?.length;
  await expect.poll(countRegistrations).toBe(1);

  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'settings'));
  await page.getByRole('button', { name: 'My profile' }).tap();
  await page.getByRole('link', { name: 'My profile' }).tap();
  await expect.poll(() => readHostCalls(page, 'Browser.open')).toHaveLength(1);
  const [{ url }] = (await readHostCalls(page, 'Browser.open')) as [{ url: string }];
  // The host now refuses with the profile's address as its message. That address signs the user
  // in, so the complaint must report the failure without the authHash.
  await page.evaluate((message) => (fakeHost.answers['Browser.open'] = { refuse: { message } }), url);
  await page.getByRole('link', { name: 'My profile' }).tap();
  await expect.poll(() => complaints.join()).toContain('Unable to open the profile page');
  expect(complaints.join()).not.toContain('authHash');

  // Plays the browser that the host would have opened, by going to the address it was given.
  const profile = await page.context().newPage();
  await profile.goto(url);
  expect(await profile.locator('strong').innerText()).toBe(username);
  await profile.getByRole('link', { name: 'Delete your account' }).click();
  await profile.getByRole('button').click();
  await profile.getByText('Your account is deleted').waitFor();
  await profile.close();
  // The app learns of the deletion only when the host reports that the browser was closed. It then
  // loads anew, and the wait for that must be in place before the event.
  await Promise.all([
    page.waitForEvent('load'),
    page.evaluate(() => fakeHost.emit('Browser', 'browserFinished')),
  ]);
  expect(await page.evaluate(() => localStorage.getItem('settings_authHash'))).toBeNull();
  await close();
});

test('whoever signs in from a form finds there what they had begun', async () => {
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  const alertEditor = page.locator('#plugin-alerts-edit');
  const uploader = page.locator('#plugin-uploader');
  // evaluate passes a single argument to the page, so the plugin and its params travel as a tuple.
  const open = (plugin: 'alerts-edit' | 'report-issue' | 'uploader', params?: object) =>
    page.evaluate(([plugin, params]) => (K as unknown as Core).broadcast.emit('rqstOpen', plugin, params), [
      plugin,
      params,
    ] as const);
  // The second click waits for the step "Type", or both could land on the same step.
  const goToConditions = async () => {
    await alertEditor.getByRole('button', { name: 'Next' }).click();
    await page.locator('[aria-current="step"]', { hasText: 'Type' }).waitFor();
    await alertEditor.getByRole('button', { name: 'Next' }).click();
  };
  const report = page.getByPlaceholder('Describe the issue');

  // Signs in with a new account each time and then only waits: the form has to come back without
  // being opened again.
  const signInFrom = async (form: Locator) => {
    await form.getByRole('button', { name: 'Login' }).click();
    const { email, password } = await createUser();
    await signIn(page, email, password);
    await form.waitFor();
  };

  // The report is begun first and then left for the alert editor, so its text has to last through
  // another pane and the sign-in.
  await open('report-issue');
  await report.fill('The wind stands still');
  await open('alerts-edit', { action: 'new', lat: 46, lon: 7, locationName: 'Pass' });
  await goToConditions();
  await alertEditor.getByRole('checkbox', { name: 'New snow' }).click();
  // After the sign-out below they would be refused.
  const collections = ['alerts', 'colors', 'favs', 'plugins', 'promos'].map((name) => `v1/data/${name}?`);
  // The waits are set up before the sign-in that causes these answers. There are six: five
  // collections and the devices.
  const answers = [...collections, 'v3/devices/'].map((path) =>
    page.waitForResponse((answer) => answer.url().includes(`/users/${path}`)),
  );
  await signInFrom(alertEditor);
  await Promise.all(answers);
  await alertEditor.getByRole('checkbox', { name: 'New snow', checked: true }).waitFor();
  await open('report-issue');
  await expect.poll(() => report.inputValue()).toBe('The wind stands still');

  // The page may be gone before it can tell that it has done so.
  await Promise.all([
    page.waitForEvent('load'),
    page.evaluate(() => void (K as unknown as Core).user.logout()),
  ]);
  await expect.poll(() => readEmail(page)).toBeFalsy();
  await open('uploader');
  const file = { name: 'a.json', mimeType: 'text/plain', buffer: Buffer.from(point) };
  await uploader.locator('[type=file]').setInputFiles(file);
  await uploader.getByLabel('Description').fill('My bench');
  // A finger that meant to scroll leaves it open.
  await dragFinger(page, [30, 400], [30, 600]);
  await signInFrom(uploader);
  await expect.poll(() => uploader.getByLabel('Description').inputValue()).toBe('My bench');
  // Covers the whole test, so a request refused after the sign-out would show up here too.
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('a slow sign-in opens nothing over the screen that its user has gone on to', async () => {
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  // The login is given an action to finish afterwards, which the store keeps as
  // loginAndFinishAction.
  await page.evaluate(() => {
    const params = { action: 'new', lat: 46, lon: 7, locationName: 'Pass' };
    (K as unknown as Core).user.login({ action: 'alerts-edit', params });
  });
  const { email, password } = await createUser();
  const answerLogin = await holdRequests(page, /api\/login/);
  const asked = page.waitForRequest(/api\/login/);
  await signIn(page, email, password);
  // Closing the form before the request has left would test a login that was never sent.
  await asked;
  await page.locator('#plugin-login .closing-x').tap();
  await waitUntilClosed(page);
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'report-issue'));
  await page.getByPlaceholder('Describe the issue').fill('The wind stands still');
  answerLogin();
  // Once the stored action is gone, the late answer has been dealt with. Only then does a closed
  // alert editor mean that the action was dropped.
  await page.waitForFunction(() => !(K as unknown as Core).store.get('loginAndFinishAction'));
  expect(await page.evaluate(() => (K as unknown as Core).plugins['alerts-edit'].isOpenOrOpening)).toBe(
    false,
  );
  await app.close();
});

test('a favourite that was given up with the sign-in is not missed at a later one', async () => {
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  // Nobody is signed in, so adding a favourite opens the login, which names the place. Closing it
  // gives the favourite up.
  await page.evaluate(() =>
    (K as unknown as Core).userFavs.add({ type: 'fav', title: 'Prague', lat: 50.08, lon: 14.42 }),
  );
  await page.getByText('Prague').waitFor();
  await page.locator('#plugin-login .closing-x').tap();
  await waitUntilClosed(page);
  // Moves the page's clock on by six minutes, so that anything remembered with a time since the
  // favourite was given up looks that old.
  await page.evaluate(() => {
    const { now } = Date;
    Date.now = () => now() + 6 * 60_000;
    (K as unknown as Core).user.login();
  });
  const { email, password } = await createUser();
  await signIn(page, email, password);
  await waitUntilClosed(page);
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('where the session has ended, the editor of an alert offers the sign-in and keeps the changes', async () => {
  const user = await createUser();
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone', signedInAs(user));
  const { page } = app;
  await waitUntilDrawn(app);
  await page.evaluate(async () => {
    const { broadcast, userAlerts } = K as unknown as Core;
    const services = { storms: { enabled: true } };
    const alert = { type: 'live', lat: 46, lon: 7, locationName: 'Pass', description: 'Storms', services };
    const id = await userAlerts.createAlert(alert as never);
    broadcast.emit('rqstOpen', 'alerts-edit', { action: 'edit', id });
  });
  const editor = page.locator('#plugin-alerts-edit');
  const save = () => editor.getByRole('button', { name: 'Save' }).click();
  await editor.getByLabel('Alert name').fill('Summit');
  // Each click waits for the step before it to show, so that none is skipped or pressed twice.
  for (const step of ['Type', 'Conditions', 'Customization']) {
    await editor.getByRole('button', { name: 'Next' }).click();
    await editor.locator('[aria-current="step"]', { hasText: step }).waitFor();
  }
  // Such as by a sign-out on another page.
  await fetch(`${inject('appUrl')}/sandbox/account/api/logout?token2=${user.token}`);
  // This save meets the ended session, and the editor offers the login. The second save, after
  // signing in, must still carry the new name.
  await save();
  await editor.getByRole('button', { name: 'Login' }).click();
  await signIn(page, user.email, user.password);
  await save();
  await page.getByRole('article', { name: 'Summit' }).waitFor();

  // Of what one has begun, somebody else who signs in on another page finds nothing.
  const token = await page.evaluate(() => {
    const { broadcast, store } = K as unknown as Core;
    broadcast.emit('rqstOpen', 'alerts-edit', { action: 'new', lat: 46, lon: 7, locationName: 'Hut' });
    // The sign-in above began a new session, so the token has to be read from the store;
    // user.token belongs to the one already ended.
    return store.get('userToken');
  });
  await editor.getByRole('button', { name: 'Next' }).waitFor();
  await fetch(`${inject('appUrl')}/sandbox/account/api/logout?token2=${token}`);
  // Signs a second user in through the app's own functions, without the login form. reloadInfo
  // comes first, so that the app notices the ended session before the other account arrives.
  await page.evaluate(
    async ({ email, password }) => {
      const { http, servers, user } = K as unknown as Core;
      await user.reloadInfo();
      const answer = await http.post(`${servers.account}/api/login`, { data: { email, password } });
      await user.handleLoginResponse(answer as never, 'email');
    },
    await createUser(),
  );
  await editor.waitFor({ state: 'detached' });
  await app.close();
});

test('what is refused since the session has ended leads to the sign-in, and is done after it', async () => {
  const user = await createUser('team.example');
  const app = await openApp('/#?wind,50.0,14.0,5', 'phone', signedInAs(user));
  const { page } = app;
  await waitUntilDrawn(app);
  // Exact names matter here, as "Delete" is also a part of "Delete alert" and "Delete dashboard".
  const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
  const open = (plugin: 'alerts' | 'dashboards' | 'detail', params?: object) =>
    page.evaluate(([plugin, params]) => (K as unknown as Core).broadcast.emit('rqstOpen', plugin, params), [
      plugin,
      params,
    ] as const);
  // The token is read anew each time, because every sign-in in between starts another session. The
  // page itself is not told of the end.
  const endSession = async () => {
    const token = await page.evaluate(async () => {
      const { cloudSync, store } = K as unknown as Core;
      // An upload that is refused would end the session here before the change does.
      await cloudSync.storeSettings();
      return store.get('userToken');
    });
    await fetch(`${inject('appUrl')}/sandbox/account/api/logout?token2=${token}`);
  };
  const signInAgain = async () => {
    await signIn(page, user.email, user.password);
    await waitUntilClosed(page);
  };

  await page.evaluate(() => {
    const place = { lat: 46, lon: 7, locationName: 'Pass' };
    const alert = { ...place, type: 'live', description: 'Storms', services: { storms: { enabled: true } } };
    return (K as unknown as Core).userAlerts.createAlert(alert as never);
  });
  await open('alerts');
  const alerts = page.locator('#plugin-alerts');
  await button(alerts.getByRole('article', { name: 'Pass' }), 'More').click();
  await button(alerts, 'Delete alert').click();
  await endSession();
  await page.getByRole('alertdialog').getByRole('button').first().click();
  await signInAgain();
  // Some other alert must be listed first. A list that is still empty would lack "Pass" as well
  // and prove nothing.
  await alerts.getByRole('article').first().waitFor();
  await alerts.getByRole('article', { name: 'Pass' }).waitFor({ state: 'detached' });

  const dashboardId = await page.evaluate(async (title) => {
    const { http } = K as unknown as Core;
    const path = '/dashboards/api/v1/dashboards';
    const { data } = await http.post<{ id: string }>(path, { data: { groupId: 'skippers', title } });
    const alert = { type: 'alert', title: 'Frost', description: 'Frost', lat: 46, lon: 7, conditions: [] };
    await http.post(`${path}/${data.id}/items`, { data: alert });
    return data.id;
  }, `${user.username}, at sea`);
  const dashboards = page.locator('#plugin-dashboards');
  const frost = dashboards.getByRole('listitem', { name: 'Frost', exact: true });
  await open('dashboards', { dashboardId });
  // The dashboard has to be loaded while the session lasts, so that the click on the button is the
  // first thing to be refused.
  await button(frost, 'Subscribe to this alert').waitFor();
  await endSession();
  await button(frost, 'Subscribe to this alert').click();
  await signInAgain();
  // Nothing is clicked again after the sign-in: the changed button shows that the subscription was
  // made up for.
  await button(frost, 'Unsubscribe').waitFor();

  // Deleted while the session is alive, to have something in the trash. The session ends only
  // before the item is restored.
  await button(frost, 'More').click();
  await button(frost, 'Delete').click();
  await frost.waitFor({ state: 'detached' });
  await open('dashboards', { trashOrgId: 'sailing-school' });
  await button(frost, 'More').click();
  await endSession();
  await button(frost, 'Restore').click();
  await signInAgain();
  // The heading shows that the sign-in led back to the trash, so the item is missing because it
  // was restored and not because another view is open.
  await dashboards.getByRole('heading', { name: 'Deleted items' }).waitFor();
  await frost.waitFor({ state: 'detached' });

  await open('dashboards', { dashboardId });
  await frost.waitFor();
  await button(frost, 'More').click();
  await button(frost, 'Edit').click();
  await dashboards.getByRole('textbox').last().fill('Cover the roses');
  await endSession();
  await button(dashboards, 'Save').click();
  // It is saved before the sign-in has led back.
  const letSettingsCome = await holdRequests(page, /users\/settings/);
  // answer.ok() passes over a change refused for the ended session and waits for the one repeated
  // after the sign-in.
  const saved = page.waitForResponse((answer) => answer.ok() && answer.request().method() === 'PATCH');
  // signInAgain would not do here, since it waits for the login to close, while the settings are
  // still held back.
  await signIn(page, user.email, user.password);
  await saved;
  letSettingsCome();
  await waitUntilClosed(page);
  await frost.getByText('Cover the roses').waitFor();
  // Looked for in the toolbar, because items have a "More" of their own.
  await button(dashboards.locator('.toolbar'), 'More').click();
  await button(dashboards, 'Delete dashboard').click();
  await endSession();
  await button(dashboards, 'Yes').click();
  await signInAgain();
  await dashboards.getByRole('status').getByText('No dashboard selected').waitFor();

  await open('dashboards', { mode: 'create' });
  await page.getByPlaceholder('Dashboard title').fill(user.username);
  await endSession();
  await button(page, 'Save').click();
  // Set after the click on "Save", to catch the attempt that follows the sign-in. The pattern
  // wants a query right after the path, so requests for a dashboard's items pass.
  const answer = await holdRequests(page, /v1\/dashboards\?/);
  await signInAgain();
  // It is not there to be sent once more.
  await dashboards.locator('form [aria-busy="true"]').waitFor();
  answer();
  await dashboards.getByRole('heading', { name: user.username, exact: true }).waitFor();

  await open('detail', { lat: 46.5, lon: 7.5, name: 'Hut' });
  await page.locator('#plugin-detail table').first().waitFor();
  await endSession();
  await chooseInStarMenu(page, (target) => target.tap(), 'Add to Favorites');
  await signInAgain();
  // Asks by the same coordinates as the detail was opened with. It is polled, since the favourite
  // is added only after the sign-in.
  const isFavourite = () =>
    page.evaluate(() => (K as unknown as Core).userFavs.isFav({ lat: 46.5, lon: 7.5 }));
  await expect.poll(isFavourite).toBe(true);
  await app.close();
});

test('a form that the end of the session has stopped is sent once its user is back, and stays if that fails', async () => {
  const user = await createUser('team.example');
  const { page, close } = await openApp('/', 'phone', signedInAs(user));
  const dashboards = page.locator('#plugin-dashboards');
  const button = (name: string) => dashboards.getByRole('button', { name, exact: true });
  const title = dashboards.getByLabel('Title').first();
  const endSession = async () => {
    const token = await page.evaluate(async () => {
      const { cloudSync, store } = K as unknown as Core;
      // An upload that is refused would end the session here before the form is sent.
      await cloudSync.storeSettings();
      return store.get('userToken');
    });
    await fetch(`${inject('appUrl')}/sandbox/account/api/logout?token2=${token}`);
  };
  await page.evaluate(async (title) => {
    const { broadcast, http } = K as unknown as Core;
    const data = { groupId: 'skippers', title };
    const made = await http.post<{ id: string }>('/dashboards/api/v1/dashboards', { data });
    broadcast.emit('rqstOpen', 'dashboards', { dashboardId: made.data.id });
  }, user.username);
  await button('Upload a file').click();
  const file = { name: 'leg.json', mimeType: 'application/json', buffer: Buffer.from(point) };
  await dashboards.locator('input[type=file]').setInputFiles(file);
  // The file has to be taken in before the title is typed and the session ends.
  await dashboards.getByText('File name').waitFor();
  await title.fill('My leg');
  await endSession();
  await button('Add to dashboard').click();
  // Called off for now, and done later.
  await page.locator('#plugin-login .closing-x').click();
  await waitUntilClosed(page);
  // Closing the login has left the form in place, which now offers the sign-in itself.
  await button('Login').click();
  // Fails only the sending of an item. Other requests to the same address go on to the remaining
  // handlers, so the dashboard still loads.
  const refuse = (route: Route) =>
    route.request().method() === 'POST' ? route.fulfill({ status: 500 }) : route.fallback();
  await page.route(/\/items\?/, refuse);
  // Signing in sends the form by itself, and that attempt gets the 500. The title must survive it,
  // so that the next click can send the form again.
  await signIn(page, user.email, user.password);
  // In the form or, where the answer comes before that is back, above the page.
  await page.getByText("Couldn't add item").first().waitFor();
  expect(await title.inputValue()).toBe('My leg');
  // Takes the same function that was registered, which is why it has a name.
  await page.unroute(/\/items\?/, refuse);
  await button('Add to dashboard').click();
  await dashboards.getByRole('listitem', { name: 'My leg', exact: true }).waitFor();

  /** Fills in the form for a view as the session ends; yields the dashboard that it is for. */
  const offerView = async (name: string) => {
    // No dashboard is named, so the form is for the one opened last, and its id is handed back for
    // checking later.
    const dashboardId = await page.evaluate(() => {
      const { broadcast, store } = K as unknown as Core;
      broadcast.emit('rqstOpen', 'dashboards', { mode: 'add_item', payload: { type: 'view' } });
      return store.get('lastOpenedDashboardId');
    });
    await title.fill(name);
    await endSession();
    return dashboardId;
  };

  // Whoever closes the pane before they sign in again does not come back to the form.
  const dashboardId = await offerView('My view');
  await button('Add to dashboard').click();
  await page.locator('#plugin-login .closing-x').click();
  await waitUntilClosed(page);
  // The child selector picks the pane's own closing button and not one deeper inside.
  await page.locator('#plugin-dashboards > .closing-x').click();
  await dashboards.waitFor({ state: 'detached' });
  // This login is opened on its own, not from the form. The view is sent all the same, but its
  // dashboard has to be opened by hand to see it.
  await page.evaluate(() => (K as unknown as Core).user.login());
  await signIn(page, user.email, user.password);
  await waitUntilClosed(page);
  await page.evaluate((dashboardId) => {
    (K as unknown as Core).broadcast.emit('rqstOpen', 'dashboards', { dashboardId });
  }, dashboardId);
  await dashboards.getByRole('listitem', { name: 'My view', exact: true }).waitFor();

  // Nor need they come back who have gone on to another screen before the refusal.
  await offerView('My second view');
  const refuseSession = await holdRequests(page, /\/items\?/);
  // Leaves the form only once its request is on the way, so that the refusal finds the user on
  // another screen.
  await Promise.all([page.waitForRequest(/\/items\?/), button('Add to dashboard').click()]);
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'settings'));
  await dashboards.waitFor({ state: 'detached' });
  // Lets the held request reach the server, where the session has ended. The refusal opens the
  // login over the settings.
  refuseSession();
  await signIn(page, user.email, user.password);
  await waitUntilClosed(page);
  // Runs inside the page and goes past the cache, which could still hold the list from before the
  // view was added.
  const readItems = (id: string | null) =>
    (K as unknown as Core).http.get(`/dashboards/api/v1/dashboards/${id}/items`, { cache: false });
  // Polled because the view may be sent after the login has closed. Both views went to the
  // dashboard opened last, so the first one's id serves here too.
  await expect
    .poll(async () => JSON.stringify((await page.evaluate(readItems, dashboardId)).data))
    .toContain('My second view');
  await close();
});
