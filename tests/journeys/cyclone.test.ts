/*
 * Follows a cyclone of the sample world through two journeys, one by touch on a phone and one by
 * mouse and keys on a desktop. A new user signs in, picks the storm, moves the time on and saves
 * the view in a dashboard; a second user on the other kind of device then opens it and must get
 * the same map. The storm is looked up at run time, so its name and place are not fixed here.
 * draftView must come before saveView, which fills the form left open. The centre is read before
 * the first app closes, for expectShared to compare.
 */
import type { Locator, Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../core/index';
import { describeStorm, listStorms } from '../../sandbox/hazards/storms';
import { dragFinger } from '../support/dragFinger';
import { findBarriers } from '../support/findBarriers';
import { openApp } from '../support/openApp';
import { createUser, signedInAs } from '../support/signIn';
import { takeFirstSteps } from '../support/takeFirstSteps';

/**
 * Exists in the page alone: code that names it has to run inside page.evaluate, not in the test's
 * own process.
 */
declare const K: typeof core;

type Device = 'phone' | 'desktop';

const hourMs = 3_600_000;

/** The strongest cyclone of the sample world that lives for well over a day. */
function findCyclone() {
  // One moment serves the list, the forecasts and the comparison, so that they cannot disagree
  // about which storms are alive.
  const now = Date.now();
  return listStorms(now).storms.find(({ id }) => {
    // A storm without a forecast gives undefined here and is passed over. The 36 hours leave 12 to
    // spare after a step of a whole day, so the symbol still has a track to move along.
    const last = describeStorm(id, now)!.forecast[0]?.records.at(-1);
    return last && Date.parse(last.time) > now + 36 * hourMs;
  })!;
}

/**
 * Whether `prepare` is given also decides the kind of start: without it the app opens as on its
 * first run, with it (as for a user who is signed in beforehand) the first steps are left out.
 */
async function start(device: Device, path: string, prepare?: Parameters<typeof openApp>[2]) {
  const app = await openApp(
    path,
    device,
    async (page) => {
      // A smaller screen spares the software GPU.
      if (device === 'desktop') await page.setViewportSize({ width: 1200, height: 760 });
      await prepare?.(page);
    },
    { firstRun: !prepare },
  );
  // Registered at once, so that the app is closed even if a later step fails. The tests also close
  // it themselves, so `close` has to bear a second call.
  onTestFinished(app.close);
  const { page } = app;
  const use = (control: Locator) => (device === 'phone' ? control.tap() : control.click());
  // `exact` has no effect on a regular expression, so patterns carry their own `$` where a name
  // may have something in front.
  const press = (name: string | RegExp, within: Page | Locator = page) =>
    use(within.getByRole('button', { name, exact: true }));
  return { ...app, device, use, press };
}

type Member = Awaited<ReturnType<typeof start>>;

/** From the first start to the map, signed in. */
async function arrive(device: Device): Promise<Member> {
  const { email, password } = await createUser('team.example');
  const member = await start(device, '/');
  const { page, press } = member;
  await takeFirstSteps(page, (button) => button.click(), 'Set up later', "Don't allow", 'Set up later');
  if (device === 'phone') await press('Menu');
  await press('Login');
  await page.getByLabel('Email Address').fill(email);
  // Labels match by substring unless told otherwise, so `exact` keeps out other controls whose
  // label merely contains the word.
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.keyboard.press('Enter');
  await page.locator('#plugin-login').waitFor({ state: 'detached' });
  return member;
}

/** Where the map or the globe is, as the app would tell it to the other. */
const readCentre = (page: Page) => page.evaluate(() => K.store.get('mapCoords')!);

/**
 * Plain degrees, not a distance on the sphere. The 900 is two full turns plus 180: it keeps the
 * remainder positive and takes the short way over the date line. For 179 and -179 it is 358 + 900
 * = 1258, which leaves 178, and so -2.
 */
const getDegrees = (a: core.LatLon, b: core.LatLon) =>
  Math.hypot(a.lat - b.lat, ((a.lon - b.lon + 900) % 360) - 180);

/**
 * Yields a polling assertion to which the caller adds the bound; it must be awaited, or nothing is
 * checked.
 */
const expectCentre = (page: Page, place: core.LatLon) =>
  expect.poll(async () => getDegrees(await readCentre(page), place));

/** `goOn` moves the time on by a day at most; the cyclone's symbol must go along its track. */
async function followOnMap({ page }: Member, name: string, goOn: () => Promise<void>) {
  await page.locator('.storm-label--forecast').first().waitFor({ state: 'attached' });
  const symbol = page.locator(`.storm-icon[title="${name}"]`);
  const track = page.locator('.storm-point--latest');
  // The distance between the centres of two icons that may differ in size. With x 100 and width 20
  // against x 120 and width 40, `grown` is 10 and the way is 30, as from 110 to 140. Widths serve
  // for the y axis too, so both boxes are taken to be square.
  const measureWay = async () => {
    const [from, to] = await Promise.all([track, symbol].map((icon) => icon.boundingBox()));
    // An icon without a box counts as not having moved, which lets the poll try again.
    if (!from || !to) return 0;
    const grown = (to.width - from.width) / 2;
    return Math.hypot(to.x + grown - from.x, to.y + grown - from.y);
  };
  await goOn();
  await expect.poll(measureWay).toBeGreaterThan(25);
}

const openDashboards = ({ page, use }: Member) => use(page.getByTitle('Mountain Guides'));

/** Makes a dashboard, and gets as far as the form for the view. */
async function draftView(member: Member, title: string) {
  const { page, press, use } = member;
  await openDashboards(member);
  await use(page.locator('#plugin-dashboards .choice button'));
  await press('Add new dashboard');
  await page.getByLabel('Title').fill(title);
  await press('Save');
  await press('Capture current view');
}

async function saveView({ page, press }: Member, title: string) {
  await page.getByLabel('Title').fill(title);
  await press('Add to dashboard');
  await page.getByRole('listitem', { name: title, exact: true }).waitFor();
}

/** Somebody else, whose map shows the temperature of Europe, finds the view and has the same map. */
async function expectShared(device: Device, dashboard: string, view: string, centre: core.LatLon) {
  // The start differs from the saved view in both place and overlay, so neither of the checks
  // below can pass before the view has been applied.
  const member = await start(device, '/#?temp,50.000,14.000,5', signedInAs(await createUser('team.example')));
  const { page, use, press, complaints } = member;
  await openDashboards(member);
  await use(page.locator('#plugin-dashboards .choice button'));
  await press(dashboard);
  await use(page.getByRole('listitem', { name: view, exact: true }).getByRole('heading'));
  await expectCentre(page, centre).toBeLessThan(0.1);
  await expect.poll(() => page.evaluate(() => K.store.get('overlay'))).toBe('wind');
  expect(complaints).toEqual([]);
}

test('by touch: a cyclone is followed on the map, and its view is shared with a desktop', async () => {
  const member = await arrive('phone');
  const { page, press, complaints } = member;
  const cyclone = findCyclone();
  await press('Menu');
  await press(/Hurricane tracker$/);
  await press(new RegExp(`${cyclone.name}$`), page.locator('.storm-strip'));
  await followOnMap(member, cyclone.name, async () => {
    const time = page.getByRole('slider', { name: 'Time' });
    // A trial tap presses nothing, but waits until the slider is visible and at rest; a box
    // measured earlier could be out of date.
    await time.tap({ trial: true });
    const { y, height } = (await time.boundingBox())!;
    await dragFinger(page, [300, y + height / 2], [160, y + height / 2]);
  });
  expect(await findBarriers(page, '#plugin-hurricanes')).toEqual([]);
  await member.use(page.locator('#plugin-hurricanes > .closing-x'));

  // expectShared finds the dashboard by its exact name, and two buttons with the same name would
  // make the press fail, hence the random part.
  const dashboard = `Watch ${crypto.randomUUID().slice(0, 8)}`;
  await draftView(member, dashboard);
  await saveView(member, cyclone.name);
  const centre = await readCentre(page);
  expect(getDegrees(centre, cyclone)).toBeLessThan(10);
  expect(complaints).toEqual([]);
  await member.close();
  await expectShared('desktop', dashboard, cyclone.name, centre);
});

test('by mouse and keys: a cyclone is followed to the globe, and its view is shared with a phone', async () => {
  const member = await arrive('desktop');
  const { page, press, complaints } = member;
  const cyclone = findCyclone();
  const card = page.locator('.storm-card > button', { hasText: cyclone.name });
  const openTracker = () => press('Hurricane tracker', page.locator('#plugin-rhbottom'));
  await openTracker();
  await card.click();
  await followOnMap(member, cyclone.name, () => page.getByRole('slider', { name: 'Time' }).press('PageUp'));

  await press('Switch 2D / 3D mode');
  const globe = page.getByRole('application', { name: 'Globe' });
  await globe.waitFor();
  // `detached` on the first match holds once no symbol is left, so the drag that follows cannot
  // start while the flat map still shows its storms.
  await page.locator('.storm-icon').first().waitFor({ state: 'detached' });
  await page.mouse.move(150, 300);
  await page.mouse.down();
  await page.mouse.move(450, 330, { steps: 4 });
  await page.mouse.up();
  // The globe must first be well away from the storm; otherwise the nearness asserted after the
  // choice would prove nothing.
  await expectCentre(page, cyclone).toBeGreaterThan(15);
  // The globe flies to the storm that is chosen.
  await page.locator('#plugin-hurricanes > .closing-x').click();
  // Without this wait the Enter below could go to the card of the tracker that is closing.
  await card.waitFor({ state: 'detached' });
  await openTracker();
  await card.press('Enter');
  await expectCentre(page, cyclone).toBeLessThan(1.5);

  const dashboard = `Watch ${crypto.randomUUID().slice(0, 8)}`;
  await draftView(member, dashboard);
  await page.getByText('Globe is not yet supported').waitFor();
  expect(await page.getByRole('button', { name: 'Add to dashboard' }).isDisabled()).toBe(true);
  for (const key of ['ArrowDown', 'Enter']) await globe.press(key);
  await page.locator('.globe-picker b', { hasText: 'kt' }).waitFor();
  expect(await findBarriers(page, '#plugin-globe')).toEqual([]);
  // The form stays open through the change back to the map, which is why saveView can go on from
  // here without another capture.
  await press('Switch 2D / 3D mode');
  await page.locator('.picker-flag .value').getByText('kt').waitFor();

  await saveView(member, cyclone.name);
  const centre = await readCentre(page);
  expect(getDegrees(centre, cyclone)).toBeLessThan(10);
  expect(complaints).toEqual([]);
  await member.close();
  await expectShared('phone', dashboard, cyclone.name, centre);
});
