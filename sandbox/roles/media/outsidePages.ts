/*
 * Answers with a small HTML page for a title, which `getPageAddress` puts URL-encoded at the end
 * of an address under the `media` host segment.
 */
import type { Role, SandboxRequest } from '../../server/routes';

/** The address of a page that stands in for somebody else's web site. */
export const getPageAddress = ({ origin }: SandboxRequest, title: string): string =>
  `${origin.replace(/[^/]+$/, 'media')}/outside-page/${encodeURIComponent(title)}`;

/**
 * One pass over the text, so the `&` of a replacement is not escaped again: `<b` becomes `&#60;b`.
 */
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

export const outsidePages: Role = () => ({
  'GET /outside-page/*': ({ params }) => {
    const title = escapeHtml(params.rest!);
    return {
      type: 'text/html; charset=utf-8',
      body: `<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>${title}</title>
        <body style="max-width: 36em; margin: 15vh auto; padding: 0 1.5em; font: 1.1rem/1.5 system-ui, sans-serif">
        <h1>${title}</h1><p>This page of the sample back end stands in for somebody else's web site.</p>`,
    };
  },
});
