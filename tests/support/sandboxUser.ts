import * as http from '../../core/foundation/network/http';
import { servers } from '../../core/foundation/network/servers';
import { store } from '../../core/foundation/settings/store';
import type { UserInfoRecord } from '../../core/foundation/settings/StoreValues';
import { getDeviceID } from '../../core/foundation/host/device';

const scope = crypto.randomUUID();

/**
 * Lets requests of this page fail in place of all earlier faults. `path` is a part of the address; without one
 * all requests that tell who asks are meant.
 */
export async function setFaults(
  ...faults: { fault: string | number; path?: string; [field: string]: unknown }[]
) {
  const own = faults.map((fault) => ({ ...fault, path: `${fault.path ?? ''}*uid=${getDeviceID()}` }));
  const body = JSON.stringify({ scope, faults: own });
  const answer = await fetch('/sandbox/control', { method: 'POST', body });
  if (!answer.ok) throw new Error(await answer.text());
}

/** Signs a new user of the sample back end in; those of `team.example` belong to its organisations. */
export async function registerUser(domain = 'example.com'): Promise<void> {
  const username = `user${crypto.randomUUID()}`;
  const data = {
    username,
    email: `${username}@${domain}`,
    password: 'Password1',
    passwordConfirm: 'Password1',
  };
  type Answer = { userInfo: { token: string; userInfo: UserInfoRecord } };
  const { userInfo } = (await http.post<Answer>(`${servers.account}/api/register`, { data })).data;
  store.set('userToken', userInfo.token);
  store.set('user', userInfo.userInfo);
}
