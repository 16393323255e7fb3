/*
 * Opens and closes real plugins in a real page, with modules written as `data:` addresses, so that
 * they load the way a plugin from outside does. Two things are watched from outside the plugin:
 * `heard` collects the broadcast events, and a global counter tells how many components are alive.
 * The page and the events are reset before each test, but the counter is not, so a test that
 * mounts the counting component has to close it. Closing without animation lets a test look at the
 * result at once.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { broadcast } from '../../foundation/events/broadcast';
import * as singleclick from '../../foundation/events/singleclick';
import * as location from '../address/location';
import { ComponentPlugin, type ComponentPluginOptions } from './ComponentPlugin';
import type { PluginName } from '../plugins';
import { TagPlugin } from './TagPlugin';

const heard: unknown[][] = [];

/**
 * The code is encoded because a bare "#" would end the address, and a "%" would be read as an
 * escape.
 */
const moduleOf = (code: string) => `data:text/javascript,${encodeURIComponent(code)}`;

/** A component as plugins from outside bring it: a class with its own runtime. */
const component = moduleOf(`
  export const __css = '.made-up { color: red }';
  export default class {
    constructor({ target, anchor, props }) {
      this.text = document.createElement('p');
      this.text.textContent = props.pluginRootElement === target ? 'content' : 'wrong root';
      target.insertBefore(this.text, anchor);
      globalThis.instances = (globalThis.instances ?? 0) + 1;
    }
    onopen(params) { this.text.dataset.params = JSON.stringify(params); }
    $destroy() { globalThis.instances -= 1; }
  }`);

/**
 * The counter lives on `globalThis`, the one place that both the test and the imported module can
 * reach. It doesn't exist before the first mount, which counts as 0.
 */
const instances = () => (globalThis as { instances?: number }).instances ?? 0;

/**
 * The `location` makes the plugin one from outside, so its root is constructed as a class. The
 * given options come last and may replace each default, the address of the module included.
 */
const create = (options: Partial<ComponentPluginOptions> = {}) =>
  new ComponentPlugin({ ident: 'kovra-plugin-test', location: component, logUsage: false, ...options });

/**
 * Undefined both without a component and with one whose `onopen` hasn't run.
 */
const shownParams = () => document.querySelector('p')?.dataset.params;
/**
 * Keeps the names alone, and only of events whose first argument is the ident of the usual test
 * plugin.
 */
const events = () => heard.filter(([, ident]) => ident === 'kovra-plugin-test').map(([name]) => name);

beforeEach(() => {
  document.body.innerHTML = '<div data-plugin="plugins"></div>';
  heard.length = 0;
  broadcast.listenAll((...event) => heard.push(event));
});

afterEach(() => broadcast.listenAll());

/**
 * `pluginOpened` comes some time after `open` has resolved, so a test pauses before it looks for
 * the event.
 */
const settle = () => new Promise((done) => setTimeout(done, 60));

describe('a plugin with a component', () => {
  test('mounts when it opens and leaves nothing when it has closed', async () => {
    const plugin = create();
    await plugin.open({ params: { a: 1 } });
    // The text also shows that the component got its own window as `pluginRootElement`; otherwise
    // it would read "wrong root".
    expect(plugin.node!.textContent).toBe('content');
    // The component is inserted before the closing cross, which therefore stays last.
    expect(plugin.node!.lastElementChild!.className).toBe('closing-x');
    expect(shownParams()).toBe('{"a":1}');
    expect(document.getElementById(plugin.cssID)).not.toBeNull();
    await settle();
    expect(events()).toEqual(['pluginOpened']);
    // Opening what is already open hands the new params to the same component: the count stays 1,
    // and the events at the end hold a single `pluginOpened`.
    await plugin.open({ params: { a: 2 } });
    expect([shownParams(), instances()]).toEqual(['{"a":2}', 1]);
    plugin.close({ disableClosingAnimation: true });
    expect([instances(), document.querySelector('p'), document.getElementById(plugin.cssID)]).toEqual([
      0,
      null,
      null,
    ]);
    await settle();
    expect(events()).toEqual(['pluginOpened', 'pluginClosed']);
  });

  test('asked for by keys it takes the focus, also while it is open', async () => {
    const plugin = create({ keyboard: true });
    // Has the focus before each opening, and is where the focus must return after the close.
    const button = document.body.appendChild(document.createElement('button'));
    // The first round opens the plugin, the second finds it open and only brings new params; both
    // must move the focus.
    for (const place of ['Bern', 'Prague']) {
      button.focus();
      await plugin.open({ params: { place } });
      expect(document.activeElement).toBe(plugin.node);
    }
    plugin.close({ disableClosingAnimation: true });
    expect(document.activeElement).toBe(button);
  });

  test.each([false, true])(
    'two opens during one load show it once, as the last one asks (called off between: %s)',
    async (isCalledOff) => {
      const plugin = create();
      // Not awaited, so that the second open falls into the load of the first. Both wait for the
      // same load, and the params of the later call are the ones that show.
      const first = plugin.open({ params: { a: 1 } });
      if (isCalledOff) plugin.close();
      await Promise.all([first, plugin.open({ params: { a: 2 } })]);
      expect([shownParams(), instances()]).toEqual(['{"a":2}', 1]);
      plugin.close({ disableClosingAnimation: true });
    },
  );

  test('closed during the load it stays closed, unless it is asked for again', async () => {
    const plugin = create({ path: '/loading' });
    // The address has to know the plugin before a path can be kept for it.
    location.init({ [plugin.ident]: plugin });
    location.keepPath(plugin.ident, '/loading');
    const opening = plugin.open();
    plugin.close();
    // The path must go with the close itself, not only when the load has ended.
    expect(location.getURL()).not.toContain('loading');
    expect(await opening).toBe(false);
    // A close doesn't stop the load: the module is there for the next opening, though nothing is
    // shown.
    expect([plugin.isLoaded, plugin.isOpen]).toEqual([true, false]);

    const other = create();
    void other.open();
    other.close();
    // The last request counts, so this open undoes the close before it.
    expect(await other.open()).toBe(true);
    expect(other.isOpen).toBe(true);
    other.close({ disableClosingAnimation: true });
    await settle();
    // Closed at once after it was shown, so nobody hears that it opened.
    expect(events()).toEqual(['pluginClosed']);
  });

  test('reopened while it goes it keeps its component', async () => {
    const plugin = create();
    await plugin.open();
    const content = document.querySelector('p');
    plugin.close();
    await plugin.open();
    // The very same element, not an equal one: the component was neither destroyed nor mounted
    // again.
    expect(document.querySelector('p')).toBe(content);
    // Gives the first close time to remove the window, which would show here if the reopening had
    // not called it off.
    await new Promise((done) => setTimeout(done, 600));
    expect([plugin.isOpen, content!.isConnected]).toEqual([true, true]);
    plugin.close({ disableClosingAnimation: true });
  });

  test('a load that failed is tried again by the next open', async () => {
    // The failure makes the app test its connection; the server must be up by then.
    await fetch('/sandbox/web-site/img/favicon.ico');
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const plugin = create({ location: moduleOf('throw new Error("network")') });
    await expect(plugin.open()).rejects.toThrow('network');
    // A load that still counted as running would hand its old failure to the next open.
    expect(plugin.isPending).toBe(false);
    // A new address is needed, since the browser remembers a module that threw while it started
    // and would throw the same error again.
    plugin.location = component;
    expect(await plugin.open()).toBe(true);
    plugin.close({ disableClosingAnimation: true });
    logged.mockRestore();
  });

  test.each([
    ['no attach point', { attachPoint: '#nowhere' }],
    [
      'a component that throws',
      { location: moduleOf('export default class { constructor() { throw 1 } $destroy() {} }') },
    ],
  ])('%s leaves neither a window nor styles', async (_, options) => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const plugin = create(options);
    // Here the module has loaded and only showing it fails, so `open` yields false, where a failed
    // load rejects.
    expect(await plugin.open()).toBe(false);
    expect([
      plugin.isOpen,
      document.querySelector('.closing-x'),
      document.getElementById(plugin.cssID),
    ]).toEqual([false, null, null]);
    expect(logged).toHaveBeenCalledOnce();
    logged.mockRestore();
  });

  // In neither shape is `$destroy` on a prototype: it is a field of the instance, or belongs to
  // the object that the function returns, which `new` then yields. It has to be looked up on the
  // result of the construction.
  test.each([
    [
      'a class that has its end as a field',
      'class { constructor({ target }) { target.append("it"); } $destroy = end }',
    ],
    [
      'a function that is called as a class',
      'function ({ target }) { target.append("it"); return { $destroy: end }; }',
    ],
  ])('%s mounts and ends', async (_, root) => {
    const end = 'const end = () => { globalThis.hasEnded = true; }';
    const plugin = create({ location: moduleOf(`${end}; export default ${root}`) });
    await plugin.open();
    expect(plugin.node!.textContent).toBe('it');
    plugin.close({ disableClosingAnimation: true });
    expect(globalThis).toHaveProperty('hasEnded', true);
    // The flag would otherwise let the next round pass without its component having ended.
    delete (globalThis as { hasEnded?: boolean }).hasEnded;
  });

  test('a component that throws at its end goes all the same, and comes anew', async () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const location = moduleOf(`
      export const __css = '.made-up { color: red }';
      export default class {
        constructor({ target }) { target.append('content'); }
        $destroy() { throw new Error('No such layer'); }
      }`);
    const plugin = create({ location });
    // The second round shows that the failed end has left nothing behind that keeps the plugin
    // from opening.
    for (const _ of ['first', 'second']) {
      await plugin.open();
      expect(plugin.node!.textContent).toBe('content');
      plugin.close({ disableClosingAnimation: true });
      expect([plugin.isMounted, plugin.node, document.getElementById(plugin.cssID)]).toEqual([
        false,
        null,
        null,
      ]);
    }
    expect(events()).toEqual(['pluginClosed', 'pluginClosed']);
    logged.mockRestore();
  });

  test('has the page with title and address while it is the last one that came, also again', async () => {
    const below = create({ path: '/below', title: 'Below' });
    const above = create({ ident: 'kovra-plugin-above', path: '/above', title: 'Above' });
    const nameless = create({ ident: 'kovra-plugin-nameless', path: '/nameless' });
    location.init(Object.fromEntries([below, above, nameless].map((plugin) => [plugin.ident, plugin])));
    location.reset();
    // Gives the title without its prefix and the last part of the address, such as "Below below".
    const describePage = () =>
      `${document.title.replace('Kovra: ', '')} ${location.getURL().split('/').at(-1)}`;
    const start = describePage();
    const close = (plugin: ComponentPlugin) => plugin.close({ disableClosingAnimation: true });
    // Each step starts from what the one before has left, so their order matters. A plugin without
    // a title keeps the title of the one beneath but shows its own address, hence "Below
    // nameless". Closing one that isn't on top, as `nameless` under `above`, changes neither.
    for (const [change, page] of [
      [() => below.open(), 'Below below'],
      [() => above.open(), 'Above above'],
      [() => close(above), 'Below below'],
      [() => nameless.open(), 'Below nameless'],
      [() => above.open(), 'Above above'],
      [() => close(nameless), 'Above above'],
      [() => close(above), 'Below below'],
      [() => nameless.open(), 'Below nameless'],
      [() => close(below), `${start}nameless`],
      [() => close(nameless), start],
    ] as const) {
      await change();
      expect(describePage()).toBe(page);
    }
  });

  test('takes the clicks on the map while it is open', async () => {
    const clicks: string[] = [];
    singleclick.singleclick.listenAll((name) => clicks.push(name));
    // Stands in for a click on the map, with just a point on the screen and a place.
    const click = () => singleclick.opener({ containerPoint: { x: 1, y: 2 }, latlng: { lat: 3, lng: 4 } });
    const plugin = create({ singleclickPriority: 'high' });
    await plugin.open();
    click();
    plugin.close({ disableClosingAnimation: true });
    click();
    // The first click goes to the open plugin under its ident, the second, after the close, to the
    // ordinary `click`.
    expect(clicks).toEqual(['kovra-plugin-test', 'click']);
    singleclick.singleclick.listenAll();
  });
});

test('a plugin of functions gets its element, its references and every open', async () => {
  const calls: unknown[][] = [];
  // The module can't see the variables of this test, so it reports through a global function.
  Object.assign(globalThis, { note: (...call: unknown[]) => calls.push(call) });
  const location = moduleOf(`
    export const onmount = (element, refs) => note('mount', element.id, Object.keys(refs));
    export const onopen = (params) => note('open', params);
    export const ondestroy = () => note('destroy');`);
  const ident: PluginName = 'kovra-plugin-tag';
  const plugin = new TagPlugin({ ident, location, logUsage: false });
  await plugin.open({ params: { a: 1 } });
  await plugin.open({ params: { a: 2 } });
  plugin.close({ disableClosingAnimation: true });
  // Mounting comes once and before the first `onopen`; the second open calls `onopen` alone, and
  // the close ends it at once.
  expect(calls).toEqual([
    ['mount', 'plugin-kovra-plugin-tag', []],
    ['open', { a: 1 }],
    ['open', { a: 2 }],
    ['destroy'],
  ]);
});
