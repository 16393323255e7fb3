/*
 * Registers an account with 5 places and one with 200, and times the opening of the favourites in
 * a fresh app for each. Both wait for the same five cards, so what the ratio shows is the cost of
 * the other 195 places.
 */
import { median, openStillApp, report, url } from '../harness.mjs';

/** An account with so many places; the first five are the same in all. */
async function createAccount(count) {
  const password = crypto.randomUUID();
  const wish = {
    username: `bench${count}`,
    email: `bench${count}@example.com`,
    password,
    passwordConfirm: password,
  };
  const post = (path, data) =>
    fetch(`${url}/sandbox/${path}`, { method: 'POST', body: JSON.stringify(data) });
  const { userInfo, authHash } = await (await post('account/api/register', wish)).json();
  for (let i = 0; i < count; i++) {
    // Latitudes run from 45 to 48.98 for 200 places. Starting at 1000 keeps the titles at four
    // digits, so that they sort as text in the order of their numbers.
    const place = { type: 'fav', title: `Place ${1000 + i}`, lat: 45 + i / 50, lon: 9, cc: 'it' };
    await post(`data-node/users/v1/data/favs?token2=${userInfo.token}`, place);
  }
  return { user: userInfo.userInfo, userToken: userInfo.token, authHash };
}

async function timeOpening(settings) {
  const { page, close } = await openStillApp();
  await page.evaluate((settings) => {
    for (const [key, value] of Object.entries(settings)) K.store.set(key, value);
  }, settings);
  const times = await page.evaluate(async () => {
    // Settings alone do not bring the places: opening before they have arrived would time their
    // download too. An account without places would wait here for ever.
    while (!(await K.userFavs.getAll()).length) await K.utils.wait(50);
    const times = [];
    for (let i = 0; i < 21; i++) {
      await K.utils.wait(800);
      const start = performance.now();
      K.broadcast.emit('rqstOpen', 'favs');
      while (document.querySelectorAll('#plugin-favs .forecast-fragment canvas').length < 5)
        await K.utils.wait(0);
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      times.push(performance.now() - start);
      K.broadcast.emit('rqstClose', 'favs');
      // Cards of a closing screen would count towards the next five and end its timing early.
      while (document.querySelector('#plugin-favs')) await K.utils.wait(50);
    }
    // The first one waits for the code, and for the back end to work the forecasts out. The others differ by half.
    return times.slice(1);
  });
  await close();
  return median(times);
}

export default async function measureFavs() {
  // One account after the other, as both apps share a browser and would slow each other down.
  const few = await timeOpening(await createAccount(5));
  const many = await timeOpening(await createAccount(200));
  report('Opening the favourites until five cards are drawn, 200 against 5', many, few, 1.2);
}
