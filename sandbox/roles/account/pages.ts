/*
 * Builds the HTML pages of an account: profile, deletion, verification of the address, agreements
 * and a catch-all that answers 404. Pages that belong to somebody are wrapped in `ofOwner`, which
 * finds the account by a hash from the address or the session cookie and otherwise answers 401.
 * Deletion and verification take two steps on one path: GET shows a form and POST makes the
 * change.
 */
import { page } from '../../server/page';
import type { Account } from '../../users/accounts';
import type { Answer, Role, SandboxRequest } from '../../server/routes';

/**
 * `createSessionCookie` writes the name and `ofOwner` puts it into a regular expression, so it
 * should stay free of characters that are special there.
 */
const sessionCookie = 'sandbox-session';

/** Lets the browser in which somebody signed in open the account's pages. */
export const createSessionCookie = ({ origin }: SandboxRequest, authHash: string) =>
  `${sessionCookie}=${authHash}; Path=${new URL(origin).pathname}; HttpOnly; SameSite=Strict`;

/**
 * User names and e-mail addresses go through this before they enter the markup: `<` becomes
 * `&#60;`.
 */
const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * Each key becomes the last part of a path, as in `/agreements/kovra-terms-of-use`, so renaming
 * one breaks links to it. The text is put into the page as HTML.
 */
const agreements: Record<string, [title: string, text: string]> = {
  'kovra-terms-of-use': [
    'Terms of use',
    'The weather of this sample back end is made up. Plan nothing by it.',
  ],
  'webcams-terms-of-use': [
    'Terms of use of the webcams',
    'The pictures of this sample back end are painted.',
  ],
  'kovra-privacy-policy': [
    'Privacy policy',
    'The sample back end keeps your account and what you save in its memory, passes nothing on, and forgets it all when it stops.',
  ],
  'collection-and-use-of-personal-information': [
    'Collection and use of personal information',
    'The sample back end keeps your e-mail address, your name and a hash of your password to sign you in, for as long as it runs.',
  ],
};

/** The pages that the app opens in a browser. */
export const accountPages: Role = ({ accounts }) => {
  /** The in-app browser has no session, so the app puts the `authHash` into the address. */
  const ofOwner =
    (show: (owner: Account, request: SandboxRequest) => Answer) => (request: SandboxRequest) => {
      // The pattern takes letters, digits, `_` and `-`; a hash with other characters would be cut
      // short at the first of them.
      const cookie = new RegExp(`\\b${sessionCookie}=([\\w-]+)`).exec(request.headers.cookie ?? '')?.[1];
      // The address wins over the cookie. A hash there that fits no session leads to 401, even if
      // the cookie would fit one.
      const owner = accounts.findByAuthHash(request.query.get('authHash') ?? cookie)?.account;
      return owner
        ? show(owner, request)
        : page('You are not signed in', '<p>Open this page from the app while you are signed in.</p>', 401);
    };

  // Shared by the GET for an address verified earlier and by the POST that has just verified it.
  const verifiedPage = () => page('Your e-mail address is verified', '<p>You can close this page.</p>');

  return {
    'GET /profile': ofOwner(({ username, email }, { query }) => {
      const authHash = query.get('authHash');
      // The link is relative, so from `/profile` it leads to `/profile/delete`. It carries the
      // hash on for browsers without the cookie, and the form there, having no `action`, posts to
      // the same address with the hash still in it.
      const deletion = `profile/delete${authHash ? `?authHash=${encodeURIComponent(authHash)}` : ''}`;
      return page(
        'Your profile',
        `<p><strong>${escapeHtml(username)}</strong><br />${escapeHtml(email)}</p><p><a href="${deletion}">Delete your account</a></p>`,
      );
    }),

    'GET /profile/delete': ofOwner(() =>
      page(
        'Delete your account',
        '<p>Everything that you saved goes with it.</p><form method="post"><button>Delete my account</button></form>',
      ),
    ),

    'POST /profile/delete': ofOwner((owner) => {
      // `owner` was looked up before, so the answer needs no session that may be gone by now.
      accounts.remove(owner);
      return page('Your account is deleted', '<p>You can close this page.</p>');
    }),

    'GET /email/verify-code': ofOwner((owner) =>
      owner.verifiedEmail === owner.email
        ? verifiedPage()
        : page(
            'Verify your e-mail address',
            '<p>The sample back end sends no mail, so no code is needed.</p>' +
              '<form method="post"><button>Verify my address</button></form>',
          ),
    ),

    'POST /email/verify-code': ofOwner((owner) => {
      // Verified means that both fields are equal, so the address is copied rather than a flag
      // set.
      owner.verifiedEmail = owner.email;
      return verifiedPage();
    }),

    'GET /email/change': () =>
      page(
        'Change your e-mail address',
        '<p>In the sample back end an account keeps its address. Register anew with another one.</p>',
      ),

    'GET /reset': () =>
      page(
        'Forgot your password?',
        '<p>The sample back end sends no mail. Register with another address, or start it anew: it then has no accounts.</p>',
      ),

    ...Object.fromEntries(
      Object.entries(agreements).map(([name, [title, text]]) => [
        `GET /agreements/${name}`,
        () => page(title, `<p>${text}</p>`),
      ]),
    ),

    'GET /*': () =>
      page(
        'Not in the sample back end',
        '<p>On the real account server this page stands here. Close it to go back to the map.</p>',
        404,
      ),
  };
};
