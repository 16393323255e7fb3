import * as v from 'valibot';

/** When a warning holds, in ms. One whose times nobody can read counts as in force, and hides from no view. */
export const capAlertSpan = {
  start: v.fallback(v.number(), -Infinity),
  end: v.fallback(v.number(), Infinity),
};
