/*
 * Keeps one timer and one current name for a form's username field: each change cancels the
 * waiting check, and only a name that passes usernameValidator is sent after the pause. The
 * verdict reaches the form through a store.
 */
import { errors, http, servers, trans } from '@kovraCore';
import { writable } from 'svelte/store';
import * as v from 'valibot';
import { usernameValidator } from './form/validators';

const delayMs = 750;
const shape = v.object({ username: v.string(), registered: v.boolean() });

/** Asks whether a name is free once the user has stopped typing it. A check that fails stands in nobody's way. */
export function createUsernameCheck() {
  const usernameVerdict = writable<string | null>(null);
  let timer: ReturnType<typeof setTimeout> | undefined;
  let current = '';

  async function ask(username: string) {
    try {
      const { data } = await http.post(`${servers.account}/api/username-taken`, {
        data: { username },
        shape,
      });
      // An answer may arrive after the user has typed on; it counts only if its name is still the
      // current one.
      if (username === current) usernameVerdict.set(data.registered ? trans.t.MSG_USERNAME_TAKEN : null);
    } catch (error) {
      errors.logError('register', `username="${username}" check failed`, error);
    }
  }

  const cancel = () => clearTimeout(timer);

  function checkUsernameTaken(username: string) {
    cancel();
    current = username;
    // The old verdict belonged to another name.
    usernameVerdict.set(null);
    if (!usernameValidator(username)) timer = setTimeout(ask, delayMs, username);
  }

  return { usernameVerdict, checkUsernameTaken, cancel };
}
