/*
 * Holds accounts, their passwords' hashes and the open sessions, all in maps that live as long as
 * the object. Registering and both ways of signing in end in `openSession`, which files one
 * session under two keys: the token for queries and the hash for lookups by `findByAuthHash`.
 * Requests then lead from a key to the session and on to the account. Failures are thrown as
 * `RequestError` with the status to answer.
 */
import { randomBytes, randomUUID, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { RequestError, type SandboxRequest } from '../server/routes';

/**
 * The callback form of scrypt works off the main thread, so other requests go on meanwhile. The
 * cast settles on the form without options.
 */
const hashPassword = promisify(scrypt) as (password: string, salt: Buffer, length: number) => Promise<Buffer>;

export interface CollectionItem {
  id: string;
  value: Record<string, unknown>;
  updated: number;
}

export interface Collection {
  items: Map<string, CollectionItem>;
  /** Also moves on when an item is removed, which no item's own time tells. */
  changedAt: number;
}

export interface Settings {
  data: Record<string, unknown>;
  /**
   * Starts at 0, which stands for settings that were never written.
   */
  storeTs: number;
}

export interface Account {
  id: number;
  email: string;
  username: string;
  verifiedEmail: string;
  joinedAt: number;
  /**
   * Equal to `joinedAt` until the first sign-in after the registration, and later than it from
   * then on.
   */
  signedInAt: number;
  collections: Map<string, Collection>;
  settings: Settings;
  devices: Map<string, unknown>;
  newNotifications: number;
}

export interface Session {
  token: string;
  authHash: string;
  account: Account;
}

interface Credentials {
  salt: Buffer;
  hash: Buffer;
}

export interface Accounts {
  register: (wish: { email: unknown; username: unknown; password: unknown }) => Promise<Session>;
  signIn: (email: unknown, password: unknown) => Promise<Session>;
  /** The first sign-in makes the account. It never opens an account that has a password. */
  signInByProvider: (email: unknown) => Session;
  isUsernameTaken: (username: string) => boolean;
  findByAuthHash: (authHash: string | null | undefined) => Session | undefined;
  /** Whose request this is, by the `token2` of its query. */
  findByToken: (request: SandboxRequest) => Session | undefined;
  /** Like `findByToken`, but answers with 401 if nobody is signed in. */
  requireAccount: (request: SandboxRequest) => Account;
  endSession: (session: Session) => void;
  remove: (account: Account) => void;
}

const firstUserId = 1001;

/**
 * Wants exactly one @ with something on both sides and no white space anywhere; "a@b" passes.
 */
const isEmail = (text: unknown): text is string => typeof text === 'string' && /^[^@\s]+@[^@\s]+$/.test(text);

/** The accounts of one sandbox, in memory: who is signed in, and what belongs to whom. */
export function createAccounts(now: () => number): Accounts {
  const accounts = new Map<string, Account>();
  // Keyed by the account object itself, so a copy of an account would have no password. Accounts
  // made through a provider have no entry, which is how `signInByProvider` tells them apart. An
  // entry can be collected together with its account.
  const credentials = new WeakMap<Account, Credentials>();
  const sessions = new Map<string, Session>();
  const sessionsByAuthHash = new Map<string, Session>();
  let nextId = firstUserId;

  const keyOf = (email: string) => email.trim().toLowerCase();

  function openSession(account: Account): Session {
    const session = { token: randomUUID(), authHash: randomBytes(24).toString('base64url'), account };
    sessions.set(session.token, session);
    sessionsByAuthHash.set(session.authHash, session);
    return session;
  }

  // Both maps must lose the session, or it would stay open by its other key.
  function endSession(session: Session) {
    sessions.delete(session.token);
    sessionsByAuthHash.delete(session.authHash);
  }

  function isUsernameTaken(username: string) {
    // "Ada" and "ada" count as the same name, though the account keeps the spelling it was given.
    const wanted = username.toLowerCase();
    return [...accounts.values()].some((account) => account.username.toLowerCase() === wanted);
  }

  // Overwrites an account with the same address without asking, so callers look first.
  function addAccount(email: string, username: string): Account {
    const joinedAt = now();
    const account: Account = {
      id: nextId++,
      email: email.trim(),
      username,
      verifiedEmail: '',
      joinedAt,
      signedInAt: joinedAt,
      collections: new Map(),
      settings: { data: {}, storeTs: 0 },
      devices: new Map(),
      newNotifications: 0,
    };
    accounts.set(keyOf(email), account);
    return account;
  }

  // Sessions opened earlier stay valid, so one account can be signed in at several places at once.
  function reopen(account: Account): Session {
    // A sign-in in the moment of the registration must still be told from the registration itself.
    account.signedInAt = Math.max(now(), account.joinedAt + 1);
    return openSession(account);
  }

  const findByToken = (request: SandboxRequest) => sessions.get(request.query.get('token2') ?? '');

  return {
    async register({ email, username, password }) {
      if (!isEmail(email)) {
        throw new RequestError(400, 'This e-mail address is not valid.');
      }
      if (typeof username !== 'string' || username.length < 2) {
        throw new RequestError(400, 'This username is too short.');
      }
      if (typeof password !== 'string' || password.length < 8) {
        throw new RequestError(400, 'This password is too short.');
      }
      const key = keyOf(email);
      const salt = randomBytes(16);
      const hash = await hashPassword(password, salt, 32);
      // Checked only after the hashing, because others may register during that wait. From here to
      // `addAccount` nothing is awaited, so of two simultaneous requests for one address the
      // second gets 409.
      if (accounts.has(key))
        throw new RequestError(409, 'There is already an account with this e-mail address.');
      if (isUsernameTaken(username)) throw new RequestError(409, 'This username is already taken.');
      const account = addAccount(email, username);
      credentials.set(account, { salt, hash });
      return openSession(account);
    },

    async signIn(email, password) {
      const account = typeof email === 'string' ? accounts.get(keyOf(email)) : undefined;
      const known = account && credentials.get(account);
      const salt = known?.salt ?? Buffer.alloc(16);
      // An unknown address costs a hash as well, so the time of the answer differs little from
      // that for a wrong password. The message is the same too.
      const hash = await hashPassword(typeof password === 'string' ? password : '', salt, 32);
      // `timingSafeEqual` throws on unequal lengths; both hashes have 32 bytes because the same
      // length is asked for here and in `register`. An account without a password ends here too.
      if (!account || !known || !timingSafeEqual(hash, known.hash)) {
        throw new RequestError(401, 'Wrong e-mail address or password.');
      }
      return reopen(account);
    },

    signInByProvider(email) {
      if (!isEmail(email)) throw new RequestError(403, 'The provider did not tell your e-mail address.');
      const account = accounts.get(keyOf(email));
      if (!account) return openSession(addAccount(email, `${email.split('@')[0]!.slice(0, 10)}${nextId}`));
      if (credentials.has(account)) throw new RequestError(403, 'This account signs in with its password.');
      return reopen(account);
    },

    isUsernameTaken,
    findByAuthHash: (authHash) => (authHash ? sessionsByAuthHash.get(authHash) : undefined),
    findByToken,

    requireAccount(request) {
      const session = findByToken(request);
      if (!session) throw new RequestError(401, 'Nobody is signed in with this token');
      return session.account;
    },

    endSession,
    remove(account) {
      // The sessions hold the account themselves, so without this their tokens would still lead to
      // it after the removal.
      for (const session of [...sessions.values()]) if (session.account === account) endSession(session);
      // The key is worked out from the current address, so whoever changes `email` must move the
      // map entry as well.
      accounts.delete(keyOf(account.email));
    },
  };
}
