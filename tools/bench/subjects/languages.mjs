/*
 * Compares starting the app in Tamil with starting it in English, by time and by kilobytes sent
 * until the first weather. The languages take turns in each round, so a drift in the speed of
 * machine or network falls on both. Two starts beforehand go unrecorded.
 */
import { getSentBytes, median, openApp, report, watchFirstWeather } from '../harness.mjs';

export default async function measureLanguages() {
  const starts = { en: [], ta: [] };
  for (let i = 0; i < 2; i++) await (await openApp()).close();
  for (let i = 0; i < 7; i++) {
    for (const language of Object.keys(starts)) {
      const choose = `localStorage.setItem('settings_lang', '"${language}"')`;
      const app = await openApp(`${choose}; (${watchFirstWeather})()`, { greeting: true });
      const [begunAt, tookMs, used] = await app.page.evaluate(() => [
        performance.timeOrigin,
        completedAt,
        K.store.get('usedLang'),
      ]);
      if (used !== language) throw new Error(`The app started in ${used}, not in ${language}`);
      starts[language].push({ begunAt, tookMs });
      await app.close();
    }
  }
  const time = (language) => median(starts[language].map(({ tookMs }) => tookMs));
  // `timeOrigin` is in epoch milliseconds, so adding the time taken gives the end of the span
  // whose bytes are counted.
  const kilobytes = (language) =>
    (
      median(starts[language].map(({ begunAt, tookMs }) => getSentBytes(begunAt, begunAt + tookMs))) / 1000
    ).toFixed(0);
  report('Start until the first weather in Tamil against English', time('ta'), time('en'), 1.1);
  console.log(`Downloaded before it: ${kilobytes('en')} kB in English, ${kilobytes('ta')} kB in Tamil`);
}
