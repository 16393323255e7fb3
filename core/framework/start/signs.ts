import iconsUrl from '../../../img/fonts/kovra-icons.woff2';
import { wait } from '../../foundation/utils';
import { waitForFirstWeather, weatherHeadStartMs } from '../../render/map/firstWeather';

const retryMs = 2000;

/** What stands in for a lost font draws nothing. */
async function areShown(): Promise<boolean> {
  const font = '16px kovra-icons';
  await document.fonts.load(font).catch(() => {});
  const context = document.createElement('canvas').getContext('2d')!;
  context.font = font;
  context.fillText('x', 0, 16);
  return context.getImageData(0, 0, 16, 16).data.some(Boolean);
}

/** Engines ask only once for a font of the style sheets. */
export async function init(): Promise<void> {
  await waitForFirstWeather(weatherHeadStartMs);
  if (await areShown()) return;
  const ask = () => new FontFace('kovra-icons', `url(${iconsUrl})`).load();
  let font: FontFace | undefined;
  while (!font) {
    await wait(retryMs);
    font = await ask().catch(() => undefined);
  }
  document.fonts.add(font);
}
