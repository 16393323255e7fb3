/*
 * Reads the state of a running page: what can be pressed, what moves or loads, and what screens
 * leave on it. The functions each run one script inside the page and bring back plain strings,
 * numbers and booleans, since elements can't cross over. `K.plugins` says which screens are open,
 * and ids beginning with `plugin-` tie elements to a screen, so the two can be held against each
 * other. `countHoldings` also needs the global `leftovers` to be in the page before it is called.
 */
import type { Page } from 'playwright';
import type * as core from '../../core/index';

/**
 * Exists in the page alone, so only code inside `evaluate` may use it.
 */
declare const K: typeof core;

export interface Control {
  /** The screen that it lies in, or nothing. */
  screen: string;
  name: string;
  kind: 'button' | 'field' | 'select';
  /**
   * The middle of the visible part, in pixels of the viewport.
   */
  x: number;
  y: number;
}

/** What a finger can reach now, and the screens that are open. */
export function listControls(page: Page): Promise<{ controls: Control[]; screens: string[] }> {
  return page.evaluate(() => {
    const usual =
      'button, a[href], input, textarea, select, summary, label, canvas, [tabindex], [data-do], .tessera-marker-icon';
    const controls: Control[] = [];
    const seen = new Map<string, number>();
    for (const element of document.querySelectorAll<HTMLElement>(usual)) {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      // Only the part inside the viewport counts: from -20 to 60 the width is 60 and x becomes 30.
      // Wholly outside, the difference is negative, and the check below drops the element too.
      const [width, height] = [
        Math.min(right, innerWidth) - Math.max(left, 0),
        Math.min(bottom, innerHeight) - Math.max(top, 0),
      ];
      if (width < 2 || height < 2) continue;
      const [x, y] = [Math.max(left, 0) + width / 2, Math.max(top, 0) + height / 2];
      // An icon inside a button still counts as the button, but an element covered at its middle
      // is left out.
      if (!element.contains(document.elementFromPoint(x, y))) continue;
      const screen = element.closest('[id^="plugin-"]')?.id.slice('plugin-'.length) ?? '';
      // Without digits a name outlasts a changing value: "Wind 12 km/h" becomes "Wind km/h".
      const text = (element.ariaLabel ?? element.textContent)
        .replace(/[\d\s]+/g, ' ')
        .trim()
        .slice(0, 30);
      const label = `${screen} ${element.localName} "${text}"`;
      // Equal labels are numbered in document order, which keeps names unique within one listing.
      seen.set(label, (seen.get(label) ?? 0) + 1);
      // Checkboxes, radios, sliders and file inputs take no typing, so they fall through to
      // `button`.
      const isField = element.matches(
        'textarea, input:not([type=checkbox], [type=radio], [type=range], [type=file])',
      );
      const kind = isField ? 'field' : element.localName === 'select' ? 'select' : 'button';
      controls.push({ screen, name: `${label} ${seen.get(label)}`, kind, x, y });
    }
    const screens = Object.values(K.plugins).flatMap(({ ident, isOpen }) => (isOpen ? [ident] : []));
    return { controls, screens };
  });
}

/** Whether something on the page is still moving into its place. */
export const isMoving = (page: Page): Promise<boolean> =>
  page.evaluate(async () => {
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    // An endless animation has an infinite end time and so never counts as movement, or a spinner
    // would keep the page moving for good.
    const isBrief = (animation: Animation) => Number(animation.effect?.getComputedTiming().endTime) < 1000;
    // A closed screen whose window is still in the document is on its way out.
    return (
      Object.values(K.plugins).some(
        ({ loading, isOpen, ident }) => loading || (!isOpen && document.getElementById(`plugin-${ident}`)),
      ) ||
      document.getAnimations().some((animation) => animation.playState === 'running' && isBrief(animation))
    );
  });

/** The loaders, or the notes of a failure, that a user sees. */
export function listShown(page: Page, what: 'loaders' | 'failures'): Promise<string[]> {
  return page.evaluate(async (what) => {
    const spinning = document
      .getAnimations()
      .filter(
        (animation) => animation instanceof CSSAnimation && /-(turn|spin)$/.test(animation.animationName),
      )
      .flatMap(({ effect }) => (effect as KeyframeEffect).target ?? []);
    const elements =
      what === 'loaders'
        ? [...document.querySelectorAll('[aria-busy="true"]'), ...spinning]
        : [...document.querySelectorAll('.load-failure:has(button), body.connection-is-offline')];
    // Pages that wait beside the one that is shown are clipped, and their pictures do not load yet.
    const inView = await new Promise<Element[]>((done) => {
      // The first call brings an entry for each observed element, so one is enough. An element
      // that is both busy and spinning is observed, and thus listed, once.
      const observer = new IntersectionObserver((entries) => {
        observer.disconnect();
        done(entries.flatMap(({ intersectionRatio, target }) => (intersectionRatio > 0 ? target : [])));
      });
      for (const element of elements) observer.observe(element);
      // With nothing to observe the callback would never come, and the promise would stay open.
      if (!elements.length) done([]);
    });
    // Intersection ignores transparency and `visibility`, so these are checked separately.
    return inView
      .filter((element) => element.checkVisibility({ visibilityProperty: true, opacityProperty: true }))
      .map(
        (element) =>
          `${element.closest('[id]')?.id} .${element.classList[0]} ${element.textContent.trim().slice(0, 50)}`,
      );
  }, what);
}

/** Windows of closed screens, and panes with two screens in them. */
export const listStrayWindows = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const entries = Object.values(K.plugins);
    const panes = entries.flatMap(({ isOpen, pane }) => (isOpen && pane ? [pane] : []));
    // An open screen may have one window, a closed one none. Three screens in one pane give two
    // lines.
    return [
      ...panes.filter((pane, index) => panes.indexOf(pane) !== index).map((pane) => `two screens in ${pane}`),
      ...entries
        .filter(({ ident, isOpen }) => document.querySelectorAll(`#plugin-${ident}`).length > Number(isOpen))
        .map(({ ident }) => `window of ${ident}`),
      ...entries
        .filter(({ ident, isOpen }) => {
          // The radar gives the user's isolines back when it closes.
          const isWanted = isOpen || (ident === 'isolines' && K.store.get('isolinesOn'));
          return !isWanted && document.body.classList.contains(`on${ident}`);
        })
        .map(({ ident }) => `class of ${ident}`),
    ];
  });

/** How many there are of each thing that screens put on the map, and of each listener. */
export const countHoldings = (page: Page): Promise<Record<string, number>> =>
  page.evaluate(() => {
    // Repeats stay in, for they are what is counted. Layer ids lose their digits, so "route-7" and
    // "route-12" both count as "route-".
    const names = [
      ...[K.broadcast, K.store, K.singleclick.singleclick].flatMap(({ _eventedCache }) =>
        [..._eventedCache].flatMap(([topic, listeners]) =>
          listeners.map(({ callback }) => `listener ${topic} ${String(callback).slice(0, 60)}`),
        ),
      ),
      ...[...leftovers.listeners].map((key) => `listener ${key.split(' ', 2).join(' ')}`),
      ...[...leftovers.gpuObjects].map(([object, screen]) => `GPU ${String(object)} of ${screen}`),
      ...K.map.map.engineMap.getLayersOrder().map((id) => `layer ${id.replace(/\d+/g, '')}`),
      ...[
        ...document.querySelectorAll(
          '.tessera-marker-icon, .tessera-popup, .tessera-pane path[stroke], body > *',
        ),
      ].map(({ localName, classList }) => `element ${localName}.${[...classList].slice(0, 3).join('.')}`),
    ];
    // What is absent has no key, rather than a 0.
    const counts: Record<string, number> = {};
    for (const name of names) counts[name] = (counts[name] ?? 0) + 1;
    return counts;
  });
