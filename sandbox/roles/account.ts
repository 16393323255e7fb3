import type { Account } from '../accounts';
import { RequestError, type Answer, type Role, type Route, type SandboxRequest } from '../routes';
import { page } from '../page';

/** Where people must be asked before analytics run. */
const consentCountries = new Set(
  'at be bg cy cz de dk ee es fi fr gb gr hr hu ie is it li lt lu lv mt nl no pl pt ro se si sk'.split(' '),
);

/** Sign-in, registration, account info and the few pages that the app opens in a browser. */
export const account: Role = ({ accounts, organizations }) => {
  const needsConsent = (request: SandboxRequest) =>
    consentCountries.has((request.query.get('country') ?? '').toLowerCase());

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
        return await route(request);
      } catch (error) {
        if (error instanceof RequestError) return { status: error.status, body: { message: error.message } };
        throw error;
      }
    };

  const enter = (open: (wish: Record<string, unknown>) => ReturnType<typeof accounts.register>) =>
    withMessage(async (request) => {
      const session = await open(request.json<Record<string, unknown>>());
      return {
        body: {
          userInfo: { token: session.token, auth: true, userInfo: describeUser(session.account, request) },
          authHash: session.authHash,
        },
      };
    });

  /** Pages are opened with the `authHash` in their address, since the browser that shows them has no session. */
  const findOwner = (request: SandboxRequest) =>
    accounts.findByAuthHash(request.query.get('authHash'))?.account;

  const signedOutPage = (): Answer =>
    page('You are not signed in', '<p>Open this page from the app while you are signed in.</p>', 401);

  return {
    'GET /api/info': (request) => {
      const accept = String(request.headers.accept ?? '');
      const authHash = /\btoken\/(\S+)/.exec(accept)?.[1];
      const session = accounts.findByAuthHash(authHash);
      if (session) {
        return {
          body: { token: session.token, auth: true, userInfo: describeUser(session.account, request) },
        };
      }
      return { body: { auth: false, userInfo: { requiresCookieConsent: needsConsent(request) } } };
    },

    'POST /api/login': enter(({ email, password }) => accounts.signIn(email, password)),

    'POST /api/register': enter(({ email, username, password, passwordConfirm }) => {
      if (password !== passwordConfirm) throw new RequestError(400, 'The passwords do not match.');
      return accounts.register({ email, username, password });
    }),

    'POST /api/username-taken': (request) => {
      const { username } = request.json<{ username?: unknown }>();
      if (typeof username !== 'string') throw new RequestError(400, 'Expected a "username"');
      return { body: { username, registered: accounts.isUsernameTaken(username) } };
    },

    'POST /auth/:provider/app': withMessage(() => {
      throw new RequestError(403, 'The sample back end knows no other sign-in than e-mail and password.');
    }),

    'GET /api/logout': (request) => {
      const session = accounts.findByToken(request);
      if (session) accounts.endSession(session);
      return { body: { auth: false } };
    },

    'GET /api/v1/organizations': (request) => {
      const own = organizations.list(accounts.requireAccount(request)).map(({ logo, ...organization }) => ({
        ...organization,
        ...(logo && { logoUrl: `${request.origin}/organizations/${organization.id}/logo.svg` }),
      }));
      return { body: { organizations: own } };
    },

    'GET /organizations/:id/logo.svg': ({ params }) => {
      const logo = organizations.findLogo(params.id!);
      if (!logo) throw new RequestError(404, 'This organisation has no logo');
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">${logo}</svg>`;
      return { body: svg, type: 'image/svg+xml', maxAgeSeconds: 3600 };
    },

    'POST /api/v1/email/verification': (request) => {
      accounts.requireAccount(request);
      return { status: 204 };
    },

    'GET /email/verify-code': (request) => {
      const owner = findOwner(request);
      if (!owner) return signedOutPage();
      if (owner.verifiedEmail === owner.email) {
        return page('Your e-mail address is verified', '<p>You can close this page.</p>');
      }
      return page(
        'Verify your e-mail address',
        '<p>The sample back end sends no mail, so no code is needed.</p>' +
          '<form method="post"><button>Verify my address</button></form>',
      );
    },

    'POST /email/verify-code': (request) => {
      const owner = findOwner(request);
      if (!owner) return signedOutPage();
      owner.verifiedEmail = owner.email;
      return page('Your e-mail address is verified', '<p>You can close this page.</p>');
    },

    'GET /profile/delete': (request) =>
      findOwner(request)
        ? page(
            'Delete your account',
            '<p>Everything that you saved goes with it.</p><form method="post"><button>Delete my account</button></form>',
          )
        : signedOutPage(),

    'POST /profile/delete': (request) => {
      const owner = findOwner(request);
      if (!owner) return signedOutPage();
      accounts.remove(owner);
      return page('Your account is deleted', '<p>You can close this page.</p>');
    },

    'GET /*': () =>
      page(
        'Not in the sample back end',
        '<p>On the real account server this page stands here. Close it to go back to the map.</p>',
        404,
      ),
  };
};
