import { $ } from '../../foundation/utils';

let line: HTMLElement | undefined;
let waitCount = 0;

/** Answers a tap at once while its screen is still on the way: a line runs along the top until `work` has ended. */
export async function showBusyLine(work: Promise<unknown>): Promise<void> {
  waitCount += 1;
  // The page brings one along for the start.
  line ??= $('.busy-line') ?? document.body.appendChild(document.createElement('div'));
  line.classList.add('busy-line');
  await Promise.allSettled([work]);
  waitCount -= 1;
  if (waitCount > 0) return;
  line?.remove();
  line = undefined;
}
