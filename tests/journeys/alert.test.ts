/*
 * Follows a newcomer through the app on one device and then on another, with a phone and a desktop
 * in both orders. The first device finds a town, creates an account to star it, and sets an alert
 * that has to be triggered there. The text of that alert is kept, as it names the buttons by which
 * the alert is found later. The second device starts empty and signs in to the same account, so
 * whatever it shows has come through the server.
 */
import type { Locator, Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { chooseInStarMenu } from '../support/chooseInStarMenu';
import { dragFinger } from '../support/dragFinger';
import { findBarriers } from '../support/findBarriers';
import { openApp } from '../support/openApp';
import { takeFirstSteps } from '../support/takeFirstSteps';

type Device = 'phone' | 'desktop';

/** On a tropical coast, so that the days are warm but not hot in every season. */
const town = 'Recife';
const password = 'Password1';

/**
 * The name must match in full when it is a string. For a regular expression, exact has no effect.
 */
const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true });

/** A device on which the app has never run, after the first steps. */
async function startFirstTime(device: Device) {
  const app = await openApp('/', device, undefined, { firstRun: true });
  // Closes the app even if the test fails halfway. The test also closes the first one itself, so
  // close has to bear a second call.
  onTestFinished(app.close);
  const { page } = app;
  const press = (target: Locator) => (device === 'phone' ? target.tap() : target.click());
  await takeFirstSteps(page, press, 'Continue', "Don't allow", 'Boating', 'Save');
  return { ...app, device, press };
}

type App = Awaited<ReturnType<typeof startFirstTime>>;

async function searchTown({ page, device, press }: App) {
  await press(device === 'phone' ? button(page, 'Search') : page.getByRole('combobox', { name: 'Search' }));
  // Waits for the field to have the focus, so that no letters are typed into nothing.
  await page.locator('#q:focus').pressSequentially(town);
  const hit = page.getByRole('option', { name: new RegExp(`^${town}.*Brazil`) }).first();
  // Enter is sent to the page and not to the hit, so the hit must be there first.
  await hit.waitFor();
  await (device === 'phone' ? hit.tap() : page.keyboard.press('Enter'));
}

async function submitAccountForm({ page, device }: App, fields: Record<string, string>, action: string) {
  const popup = page.locator('#plugin-login');
  if (device === 'desktop') {
    // Whoever has opened it by mouse goes on by keys.
    const email = popup.getByLabel('Email Address');
    await email.waitFor();
    await page.keyboard.press('Tab');
    await email.and(page.locator(':focus')).waitFor();
  }
  // Exact labels keep Password apart from Confirm Password. The last field filled keeps the focus,
  // which is where Enter submits the form on a desktop.
  for (const [label, text] of Object.entries(fields))
    await popup.getByLabel(label, { exact: true }).fill(text);
  await (device === 'phone' ? button(popup, action).tap() : page.keyboard.press('Enter'));
  await popup.waitFor({ state: 'detached' });
}

/** Asks for days above some 15 to 20 °C, and yields the text of the notification. */
async function fillInAlert({ page, device }: App): Promise<string> {
  const editor = page.locator('#plugin-alerts-edit');
  const use = (target: Locator, key: string) => (device === 'phone' ? target.tap() : target.press(key));
  // Leaves a step only when no barriers are found in it, and waits until the next one has received
  // the focus, as the keys that follow depend on it.
  async function goOnTo(step: string) {
    expect(await findBarriers(page, '#plugin-alerts-edit')).toEqual([]);
    await use(button(editor, 'Next'), 'Enter');
    await editor.getByRole('group', { name: step, exact: true }).and(page.locator(':focus')).waitFor();
  }

  expect(await editor.getByLabel('Alert name').inputValue()).toBe(town);
  await goOnTo('Type');
  await goOnTo('Conditions');
  await use(editor.getByRole('checkbox', { name: 'Temperature' }), 'Space');
  const least = editor.getByRole('slider').first();
  if (device === 'phone') {
    // Waits until the row has unfolded.
    await least.tap({ trial: true });
    // The box is null for a hidden element, but the trial tap has already waited for a visible
    // one. The finger then moves 20 pixels to the right from the middle of the handle.
    const { x, y, width, height } = (await least.boundingBox())!;
    await dragFinger(page, [x + width / 2, y + height / 2], [x + width / 2 + 20, y + height / 2]);
  } else {
    for (let times = 0; times < 3; times++) await least.press('ArrowRight');
  }
  // Dragging and three key presses needn't end at the same value, so 11 to 19 will do. The number
  // is read from the slider: 15°C makes the text "Temperature: 15 - 35 °C".
  await expect.poll(() => least.getAttribute('aria-valuetext')).toMatch(/^1[1-9]°C$/);
  const degrees = parseInt((await least.getAttribute('aria-valuetext'))!, 10);
  await goOnTo('Customization');

  const text = await editor.getByLabel('Notification text').inputValue();
  expect(text).toBe(`Temperature: ${degrees} - 35 °C`);
  await use(editor.getByLabel('I agree'), 'Space');
  expect(await findBarriers(page, '#plugin-alerts-edit')).toEqual([]);
  await use(button(editor, 'Save'), 'Enter');
  return text;
}

test.each<[Device, Device]>([
  ['phone', 'desktop'],
  ['desktop', 'phone'],
])(
  'a newcomer on a %s stars a town, is alerted there, and finds both on a %s',
  async (device, otherDevice) => {
    const username = `u${crypto.randomUUID().slice(0, 8)}`;
    const email = `${username}@example.com`;
    const first = await startFirstTime(device);
    let { page, press } = first;

    await searchTown(first);
    const forecast = page.locator('#plugin-detail');
    // Waits for a temperature from 20 to 39. The alert starts at 19 at the latest, so a day of 20
    // to 35 degrees lies within it.
    await forecast
      .getByRole('cell', { name: /^[23]\d°$/ })
      .first()
      .waitFor();

    // The star asks for an account, and is set once there is one.
    const star = page.locator('#plugin-search-input .star');
    await chooseInStarMenu(page, press, 'Add to Favorites');
    await page
      .locator('#plugin-login')
      .getByText(/^Add to Favorites: ./)
      .waitFor();
    await press(page.getByText('Register Now'));
    const fields = {
      Username: username,
      'Email Address': email,
      Password: password,
      'Confirm Password': password,
    };
    await submitAccountForm(first, fields, 'Register');
    // The star has changed its button without a second press, so the wish survived the
    // registration.
    await button(star, 'Remove from Favorites').waitFor();
    await chooseInStarMenu(page, press, 'Alert for this spot');
    const text = await fillInAlert(first);

    await page.getByText('Your Alert has been saved').waitFor();
    const place = page.locator('#plugin-alerts').getByRole('article', { name: town });
    await place.locator('.triggered-times').waitFor();
    expect(await findBarriers(page, '#plugin-alerts')).toEqual([]);
    await press(button(place.locator('[data-status="triggered"]'), text));
    // The selector compares the text of the style attribute, so the colour has to be written just
    // as the page has it, spaces included.
    await forecast.locator('.my-alerts [style*="rgb(157, 3, 0)"]').waitFor();
    expect(first.complaints).toEqual([]);
    await first.close();

    const second = await startFirstTime(otherDevice);
    // The parentheses are needed, since a statement that begins with a brace would be read as a
    // block.
    ({ page, press } = second);
    const isPhone = otherDevice === 'phone';
    // A phone reaches the login through its favourites, a desktop straight from the page.
    if (isPhone) await press(button(page, 'My Favorites'));
    await press(button(isPhone ? page.locator('#plugin-favs') : page, 'Login'));
    await submitAccountForm(second, { 'Email Address': email, Password: password }, 'Login');
    // A phone comes back to the favourites by itself.
    if (!isPhone) {
      await press(button(page, 'Menu'));
      await press(page.getByTestId('my-favourites'));
    }
    const favourite = page.locator('#plugin-favs').getByRole('article', { name: town });
    await favourite.locator('.triggered-times').waitFor();
    expect(await findBarriers(page, '#plugin-favs')).toEqual([]);
    await press(button(favourite, text));
    await button(page.locator('#plugin-alerts [data-status="triggered"]'), text).waitFor();
    expect(second.complaints).toEqual([]);
  },
);
