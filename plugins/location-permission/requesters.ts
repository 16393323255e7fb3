/** Whoever waits to hear whether the system may be asked for the position. */
export const requesters: ((mayAsk: boolean) => void)[] = [];

export function answerRequesters(mayAsk: boolean): void {
  for (const resolve of requesters.splice(0)) resolve(mayAsk);
}
