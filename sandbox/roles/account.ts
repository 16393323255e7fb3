/*
 * Serves sign-in, registration, account info and organisations as JSON and joins them with the
 * account's HTML pages. The routes that open a session run through `enter`, which reads the body,
 * lets its callback obtain the session, and answers with the token, the `authHash` and a cookie
 * that the pages read. Later requests are matched to an account through `accounts`, by the hash in
 * the Accept header or by the token. Sessions and accounts live there, and this code keeps no
 * state of its own.
 */
import type { Account, Session } from '../users/accounts';
import { joinRoles, RequestError, type Role, type Route, type SandboxRequest } from '../server/routes';
import { accountPages, createSessionCookie } from './account/pages';

/** Where people must be asked before analytics run. */
const consentCountries = new Set(
  'at be bg ch cy cz de dk ee es fi fr gb gr hr hu ie is it li lt lu lv mt nl no pl pt ro se si sk'.split(
    ' ',
  ),
);

/** What the hosts' sign-in plugins yield: Apple's has a `response`, the others' a `result`. */
interface ProviderResult {
  /**
   * Both parts come straight from the request's body, hence the `unknown`, and either may be
   * absent.
   */
  response?: { email?: unknown };
  result?: { profile?: { email?: unknown } };
}

const providers = ['apple', 'google', 'facebook'];

/** Sign-in, registration and account info. */
const accountApi: Role = ({ accounts, organizations }) => {
  // Without a `country` in the query the answer is no. Case does not matter: 'DE' counts as 'de'.
  const needsConsent = (request: SandboxRequest) =>
    consentCountries.has((request.query.get('country') ?? '').toLowerCase());

  // The avatar lies with another role, so the last part of this role's origin is swapped for
  // `web-site`.
  const describeUser = (owner: Account, request: SandboxRequest) => ({
    id: owner.id,
    username: owner.username,
    email: owner.email,
    verifiedEmail: owner.verifiedEmail,
    avatar: `${request.origin.replace(/account$/, 'web-site')}/img/avatar.jpg`,
    joindate: new Date(owner.joinedAt).toISOString(),
    logindate: new Date(owner.signedInAt).toISOString(),
    requiresCookieConsent: needsConsent(request),
  });

  /** The app shows the `message` of a refused request as it is. */
  const withMessage =
    (route: Route): Route =>
    async (request) => {
      try {
        // The `await` matters: without it the rejection of an asynchronous route would slip past
        // this `catch`.
        return await route(request);
      } catch (error) {
        if (error instanceof RequestError) return { status: error.status, body: { message: error.message } };
        // Anything but a `RequestError` is unexpected and goes on to the caller.
        throw error;
      }
    };

  const enter = (
    open: (wish: Record<string, unknown>, request: SandboxRequest) => Session | Promise<Session>,
  ) =>
    withMessage(async (request) => {
      // A body may be the JSON value `null`, which the callbacks could not destructure.
      const session = await open(request.json<Record<string, unknown> | null>() ?? {}, request);
      return {
        headers: { 'set-cookie': createSessionCookie(request, session.authHash) },
        body: {
          userInfo: { token: session.token, auth: true, userInfo: describeUser(session.account, request) },
          authHash: session.authHash,
        },
      };
    });

  return {
    'GET /api/info': (request) => {
      const accept = String(request.headers.accept ?? '');
      // The hash travels in the Accept header: 'application/json token/abc' yields 'abc'. It runs
      // to the next white space.
      const authHash = /\btoken\/(\S+)/.exec(accept)?.[1];
      const session = accounts.findByAuthHash(authHash);
      if (session) {
        return {
          body: { token: session.token, auth: true, userInfo: describeUser(session.account, request) },
        };
      }
      // Nobody being signed in is a normal answer here, not an error, and still tells whether
      // consent is needed.
      return { body: { auth: false, userInfo: { requiresCookieConsent: needsConsent(request) } } };
    },

    'POST /api/login': enter(({ email, password }) => accounts.signIn(email, password)),

    'POST /api/register': enter(({ email, username, password, passwordConfirm }) => {
      // Compared before `register`, so a mistyped password leaves no account behind.
      if (password !== passwordConfirm) throw new RequestError(400, 'The passwords do not match.');
      return accounts.register({ email, username, password });
    }),

    'POST /api/username-taken': (request) => {
      const { username } = request.json<{ username?: unknown }>();
      if (typeof username !== 'string') throw new RequestError(400, 'Expected a "username"');
      return { body: { username, registered: accounts.isUsernameTaken(username) } };
    },

    // There is no provider to ask, so its result is believed.
    'POST /auth/:provider/app': enter(({ user }, { params }) => {
      // Refused before the body's `user` is looked at; `withMessage` turns the error into a 404
      // with this text.
      if (!providers.includes(params.provider!)) throw new RequestError(404, 'There is no such provider.');
      const { response, result } = (user ?? {}) as ProviderResult;
      return accounts.signInByProvider(response?.email ?? result?.profile?.email);
    }),

    'GET /api/logout': (request) => {
      const session = accounts.findByToken(request);
      // Signing out without a session gets the same answer, so it can be repeated.
      if (session) accounts.endSession(session);
      return { body: { auth: false } };
    },

    'GET /api/v1/organizations': (request) => {
      // The drawing itself is taken out of each entry. Only organisations that have one get a
      // `logoUrl`, which leads to the route below.
      const own = organizations.list(accounts.requireAccount(request)).map(({ logo, ...organization }) => ({
        ...organization,
        ...(logo && { logoUrl: `${request.origin}/organizations/${organization.id}/logo.svg` }),
      }));
      return { body: { organizations: own } };
    },

    'GET /organizations/:id/logo.svg': ({ params }) => {
      const logo = organizations.findLogo(params.id!);
      if (!logo) throw new RequestError(404, 'This organisation has no logo');
      // `logo` is just the inner markup of a drawing 64 units wide and high; the wrapper makes it
      // a document.
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">${logo}</svg>`;
      return { body: svg, type: 'image/svg+xml', maxAgeSeconds: 3600 };
    },

    'POST /api/v1/email/verification': (request) => {
      // Asks only that somebody is signed in; no mail goes out and the account stays as it is.
      accounts.requireAccount(request);
      return { status: 204 };
    },
  };
};

export const account: Role = joinRoles([accountApi, accountPages]);
