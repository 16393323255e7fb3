import { failWhenStalled } from './stalling';

/**
 * Whether the server has another build than the one that runs. The code of screens that have not been opened yet may be
 * gone then, and only a new start helps.
 */
export async function isReplaced(): Promise<boolean> {
  const { build } = document.documentElement.dataset;
  try {
    const answer = await failWhenStalled(fetch(location.pathname, { cache: 'no-store' }));
    const found = /<html[^>]* data-build="(\w+)"/.exec(await answer.text())?.[1];
    return answer.ok && found !== undefined && found !== build;
  } catch {
    return false;
  }
}
