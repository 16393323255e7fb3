type PageName =
  | 'forum'
  | 'watchForum'
  | 'pluginForum'
  | 'deepLinkTestPage'
  | 'pluginDocumentation'
  | 'pluginRepository'
  | 'deviceStore'
  | 'iosReview'
  | 'androidReview';

declare const __KOVRA_OUTSIDE_PAGES__: Record<PageName, string>;

/** The absolute addresses of pages outside the app; the build settings name them. */
export const outsidePages = Object.fromEntries(
  Object.entries(__KOVRA_OUTSIDE_PAGES__).map(([name, page]) => [
    name,
    new URL(page, globalThis.location?.href ?? 'http://localhost/').href,
  ]),
) as Readonly<Record<PageName, string>>;
