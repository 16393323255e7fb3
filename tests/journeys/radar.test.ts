/*
 * Takes a newcomer on a phone and on a desktop through the radar over a front that has a warning,
 * then on to that warning, a webcam and a weather station nearby. What the page shows is compared
 * with what the server itself answers for the same place: readEchoes decodes the radar's tiles,
 * and ask fetches warnings, webcams and stations. openPicker therefore yields the place that was
 * really picked, which the later questions must use instead of the town. Panels are closed from
 * the top down, and the radar has to be there again at the end.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import type { Locator, Page } from 'playwright';
import { expect, inject, onTestFinished, test } from 'vitest';
import type * as core from '../../core/index';
import { toMercatorY } from '../../sandbox/world/mercator';
import { dragFinger } from '../support/dragFinger';
import { findBarriers } from '../support/findBarriers';
import { askDataNode, findWarnedFront } from '../support/findWarnedFront';
import { openApp } from '../support/openApp';
import { readPlayer, waitForPicture } from '../support/radarPlayer';
import { takeFirstSteps } from '../support/takeFirstSteps';

declare const K: typeof core;

const minuteMs = 60_000;

const ask = <Answer>(path: string) => askDataNode<Answer>(inject('appUrl'), path);
const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true });

/** A device on which the app has never run, after the first steps. */
async function startFirstTime(device: 'phone' | 'desktop') {
  const isPhone = device === 'phone';
  async function prepare(page: Page) {
    // Else the picker closes after some seconds, which a busy machine may take for one tap.
    await page.addInitScript(() => localStorage.setItem('settings_pickerMobileTimeout', '"always"'));
    // Every pixel of the radar is drawn in software.
    if (!isPhone) await page.setViewportSize({ width: 1100, height: 720 });
  }
  const app = await openApp('/', device, prepare, { firstRun: true });
  onTestFinished(app.close);
  const { page } = app;
  const press = (target: Locator) => (isPhone ? target.tap() : target.click());
  await takeFirstSteps(page, press, 'Continue', "Don't allow", 'Outdoor activities', 'Save');

  async function close(ident: string) {
    // A panel within it may still be moving out.
    await press(page.locator(`#plugin-${ident} > .closing-x`));
    await page.locator(`#plugin-${ident}`).waitFor({ state: 'detached' });
  }
  return {
    ...app,
    isPhone,
    press,
    close,
    picker: page.locator(isPhone ? '#plugin-picker-mobile' : '.picker-flag'),
  };
}

type App = Awaited<ReturnType<typeof startFirstTime>>;

/** Presses the map as near to a place as no name lies there; yields the place whose weather the picker then tells. */
async function openPicker({ page, isPhone, picker }: App, near: core.LatLon): Promise<core.LatLon> {
  // `project` is right for the view of the moment alone, so both the map and its container must
  // have come to rest before a pixel is worked out.
  await page.waitForFunction(
    () =>
      !K.map.map.engineMap.isMoving() && !document.querySelector('#map-container')!.getAnimations().length,
  );
  const { x, y, lat, lon } = await page.evaluate(({ lat, lon }) => {
    const { engineMap } = K.map.map;
    const middle = engineMap.project([lon, lat]);
    const names = [...document.querySelectorAll('[data-poi]')].map((name) => name.getBoundingClientRect());
    // Off the screen elementFromPoint gives null, which counts as not free. Names are widened by
    // 14 pixels on each side, so that the press does not choose a name instead of the map.
    const isFree = (x: number, y: number) =>
      document.elementFromPoint(x, y)?.closest('#tessera-map') &&
      !names.some(
        ({ left, top, right, bottom }) => x > left - 14 && x < right + 14 && y > top - 14 && y < bottom + 14,
      );
    // Walks a spiral outwards: turn n lies n pixels from the middle at an angle of n radians, so
    // turn 0 is the place itself and turn 3 about 3 pixels to its left. It ends at the first free
    // pixel, so there must be one in sight.
    for (let turn = 0; ; turn++) {
      const [x, y] = [middle.x + turn * Math.cos(turn), middle.y + turn * Math.sin(turn)].map(Math.round) as [
        number,
        number,
      ];
      // Worked out from the rounded pixel, so the coordinates belong to the very point that is
      // pressed; `wrap` brings the longitude back within -180 to 180.
      const { lat, lng } = engineMap.unproject([x, y]).wrap();
      if (isFree(x, y)) return { x, y, lat, lon: lng };
    }
  }, near);
  await (isPhone ? page.touchscreen.tap(x, y) : page.mouse.click(x, y));
  await picker.locator('big').waitFor();
  // On the phone the weather is told for the picker's dot, which need not lie where the finger
  // was, so its place is read from the app.
  return isPhone ? page.evaluate(() => K.picker.pickerDot.getLatLon()) : { lat, lon };
}

/** The dBZ that the server has for the newest frame at a place and in the pixels around it. */
async function readEchoes(page: Page, { lat, lon }: core.LatLon): Promise<number[]> {
  // Tiles are asked for up to zoom 7 at most: a map at 8.6 rounds to 9 and is read at 7.
  const z = await page.evaluate(() => Math.min(Math.round(K.map.map.engineMap.getZoom()), 7));
  // Turns the time into the path of a frame in UTC: 2026-01-22T12:10 becomes 2026/01/22/1210.
  const frame = new Date((await readPlayer(page)).refTimeTs!)
    .toISOString()
    .slice(0, 16)
    .replace(/[-T]/g, '/')
    .replace(':', '');
  const read = async (right: number, down: number) => {
    // Position in units of tiles, in which one pixel is 1/256. The whole part names the tile and
    // the rest the pixel in it. At zoom 5, longitude 11.25 gives 17, the first column of tile 17;
    // its left neighbour, 16.996, falls in column 255 of tile 16, so neighbours may come from
    // different files.
    const [x, y] = [(lon / 360 + 0.5) * 2 ** z + right / 256, toMercatorY(lat) * 2 ** z + down / 256];
    const tile = `${frame}/${z}/${Math.floor(x)}/${Math.floor(y)}/reflectivity.webp`;
    const response = await fetch(`${inject('appUrl')}/sandbox/radar/radar2/composite/${tile}`);
    const context = createCanvas(1, 1).getContext('2d');
    const image = await loadImage(Buffer.from(await response.arrayBuffer()));
    // The picture is shifted until the wanted pixel lies on the single one of the canvas.
    context.drawImage(image, -Math.floor((x % 1) * 256), -Math.floor((y % 1) * 256));
    // The green channel holds the dBZ in halves: 61 stands for 30.5.
    return context.getImageData(0, 0, 1, 1).data[1]! / 2;
  };
  return Promise.all([-1, 0, 1].flatMap((right) => [-1, 0, 1].map((down) => read(right, down))));
}

async function openForecast({ page, picker, press }: App) {
  await press(button(picker, /^Forecast/));
  await page.locator('#plugin-detail.open').waitFor();
}

test.each(['phone', 'desktop'] as const)(
  'a newcomer plays the radar over a front, and finds its warning, a webcam and a station: %s',
  async (device) => {
    // Neither needs the other, so the search for the front runs while the app goes through its
    // first steps.
    const [town, app] = await Promise.all([findWarnedFront(inject('appUrl')), startFirstTime(device)]);
    const { page, isPhone, press, close, picker } = app;

    await press(isPhone ? button(page, 'Search') : page.getByRole('combobox', { name: 'Search' }));
    // `:focus` holds the typing back until the field is ready to take the keys.
    await page.locator('#q:focus').pressSequentially(town.name);
    await press(
      page
        .locator('#plugin-search [aria-busy="false"] .item--type-city .text')
        .getByText(town.name, { exact: true })
        .first(),
    );
    await page.locator('#plugin-detail.open').waitFor();
    await close('detail');
    if (isPhone) await press(button(page, 'Menu'));
    await press(button(page, 'Weather radar'));
    if (isPhone) await close('menu');
    await waitForPicture(page);

    // The value is the one that the radars have sent for the place.
    const place = await openPicker(app, town);
    await expect
      .poll(async () => {
        const [text, echoes] = await Promise.all([
          picker.locator('big').innerText(),
          readEchoes(page, place),
        ]);
        // Text that is not yet a number of dBZ gives NaN, which no bound accepts, so the poll goes
        // on.
        const dbz = Number(/^(\d+)\s+dBZ$/.exec(text)?.[1]);
        // How far the shown value lies outside the range of the nine pixels, zero or less when
        // inside. For echoes from 28 to 31.5, a shown 32 gives 0.5 and passes, while 33 gives 1.5.
        // The half allows for rounding to whole dBZ.
        return Math.max(Math.min(...echoes) - dbz, dbz - Math.max(...echoes));
      })
      .toBeLessThanOrEqual(0.5);

    // Back in time by finger or key, then on from there.
    const timeline = page.locator('#plugin-radar-plus').getByRole('slider');
    const readBehindMs = async () => {
      const { ts, refTimeTs } = await readPlayer(page);
      return refTimeTs! - ts;
    };
    if (isPhone) {
      const { y, height } = (await timeline.boundingBox())!;
      await dragFinger(page, [120, y + height / 2], [220, y + height / 2]);
    } else for (let times = 0; times < 6; times++) await timeline.press('ArrowLeft');
    // Being clearly behind the newest frame leaves the player something to play.
    await expect.poll(readBehindMs).toBeGreaterThan(15 * minuteMs);
    // A tap would only stop a strip that still glides.
    await page.locator('#plugin-radar-plus .held').waitFor({ state: 'detached' });
    // The bar that has made room for the finger moves the button as it shrinks.
    const bar = page.locator('#plugin-radar-plus .timeline');
    if (isPhone)
      await bar.evaluate((bar) => Promise.all(bar.getAnimations().map(({ finished }) => finished)));
    const play = button(page, 'Play');
    await (isPhone ? play.tap() : play.press('Enter'));
    await page.evaluate(async () => {
      // Counts different times that have been drawn, looking once per animation frame and leaving
      // out moments when the loader is shown. The set ignores repeats, so a player that stands
      // still would not get to six.
      const drawn = new Set();
      while (drawn.size < 6) {
        await new Promise(requestAnimationFrame);
        if (!document.querySelector('.big-loader')) drawn.add(K.store.get('lastRenderedTimestamp'));
      }
    });
    // On the desktop the key goes to the focused element, which is the play button since Enter was
    // pressed on it.
    await (isPhone ? play.tap() : page.keyboard.press('Space'));
    await play.and(page.locator('[aria-pressed="false"]')).waitFor();
    await picker.locator('big', { hasText: 'dBZ' }).waitFor();
    expect(await findBarriers(page)).toEqual([]);

    await openForecast(app);
    await press(button(page, 'Weather warnings'));
    // Asked for the picked place, as that is what the panel describes; the town itself may lie
    // some pixels off.
    const warnings = await ask<{ event: string }[]>(`capalerts/${place.lat}/${place.lon}`);
    await page
      .locator('#plugin-cap-alerts-detail .cap-alert', { hasText: warnings!.at(-1)!.event })
      .first()
      .waitFor();
    await close('cap-alerts-detail');
    await close('detail');

    // The picker is opened anew, and the press may land on another pixel than before, so webcams
    // and stations are compared for this place.
    const { lat, lon } = await openPicker(app, town);
    await openForecast(app);
    await press(button(page, 'Webcams in the vicinity'));
    const webcams = isPhone ? 'nearest-webcams-mobile' : 'nearest-webcams';
    const { cams } = (await ask<{ cams: { title: string }[] }>(`webcams/v2.0/list?nearby=${lat},${lon}`))!;
    await expect
      .poll(() => page.locator(`#plugin-${webcams} h2`).textContent())
      .toBeOneOf(cams.slice(0, 3).map(({ title }) => title));
    // Copies one pixel of the backdrop into a fresh, transparent canvas. Its alpha stays 0, and
    // the wait goes on, until the player exists and has drawn something opaque there.
    await page.waitForFunction(() => {
      const picture = document.querySelector<HTMLCanvasElement>('.webcam-player .backdrop');
      const copy = new OffscreenCanvas(1, 1).getContext('2d')!;
      if (picture) copy.drawImage(picture, 0, 0);
      return copy.getImageData(0, 0, 1, 1).data[3];
    });
    await close(webcams);

    await press(button(page, /Nearest weather stations/));
    await press(page.locator('#plugin-nearest-stations .observation').first());
    await page.locator('#plugin-station .station__values', { hasText: /\d/ }).first().waitFor();
    const stations = await ask<{ id: string }[]>(`pois/v2/stations/${lat}/${lon}`);
    // Whichever of the listed stations was opened, its id must stand in the address.
    await expect.poll(() => stations!.some(({ id }) => page.url().includes(`/station/${id}`))).toBe(true);

    // The radar has waited beneath it all.
    await close('station');
    await close('detail');
    await play.waitFor();
    await waitForPicture(page);
    // Some webcams have lost a picture.
    expect(app.complaints.filter((complaint) => !complaint.includes('/webcams/picture/'))).toEqual([]);
  },
);
