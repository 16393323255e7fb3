/*
 * Opens real windows and banners in a browser page and checks their life from opening to removal,
 * what presses and keys close them, and where the focus goes. Time is faked, so the 50ms before
 * the opening motion and the 500ms a closed window stays in the page pass only when a test
 * advances the clock. Events are sent by script and therefore have no default action of the
 * browser: whatever moves the focus or closes a window is the code's doing.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import * as composing from '../controllers/composing';
import { displayTopMessage } from './topMessage';
import { Window } from './Window';

beforeAll(composing.init);

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: false });
  // The first element is the default attach point. New markup removes neither listeners on the
  // document nor entries in the set of open windows, so a window left open would still take
  // presses and keys in the next test.
  document.body.innerHTML = '<div data-plugin="plugins"></div><p id="outside">map</p>';
});

afterEach(() => vi.useRealTimers());

/**
 * `mousedown` is what `closeOnClick` listens for; the cross needs a `click`.
 */
const press = (selector: string, type = 'mousedown') =>
  document.querySelector(selector)!.dispatchEvent(new MouseEvent(type, { bubbles: true }));

describe('Window', () => {
  test('opens and leaves with a motion, and comes back when reopened in time', () => {
    const closed = vi.fn();
    const box = new Window({ ident: 'box', html: '<b>hi</b>', onclosed: closed }).open();
    const { node } = box;
    expect(node!.classList.contains('open')).toBe(false);
    vi.advanceTimersByTime(50);
    expect(node!.classList.contains('open')).toBe(true);
    expect(document.body.classList.contains('onwindow-box')).toBe(true);
    box.close();
    // One ms short of the removal. Reopening must stop that timer and keep the same element, which
    // the next 1000ms prove.
    vi.advanceTimersByTime(499);
    expect(node!.isConnected).toBe(true);
    box.open();
    vi.advanceTimersByTime(1000);
    expect(box.node).toBe(node);
    expect(closed).not.toHaveBeenCalled();
    // Without the motion the element goes within the call itself, and `onclosed` with it.
    box.close({ disableClosingAnimation: true });
    expect(node!.isConnected).toBe(false);
    expect(closed).toHaveBeenCalledOnce();
  });

  test('what another window moves in over stays in its place meanwhile, out of reach', async () => {
    const former = new Window({ ident: 'former', html: '' }).open();
    // The first 50ms give the window its `open` class, which a covered one keeps. The awaited
    // promise lets waiting callbacks run, so that the closing timer can be set before the clock
    // moves on.
    const cover = async () => {
      vi.advanceTimersByTime(50);
      former.close({ isBeingCovered: true });
      await Promise.resolve();
    };
    await cover();
    expect(former.node!.matches('.open[inert]')).toBe(true);
    // Reopening lifts `inert` and calls off the removal; the second round lets it happen.
    former.open();
    vi.advanceTimersByTime(1000);
    expect(former.node!.matches('.open:not([inert])')).toBe(true);
    await cover();
    vi.advanceTimersByTime(500);
    expect(former.node).toBeNull();
  });

  // The opening timer still fires at 50ms, but adds the class only to a window that is open. The
  // element can be asked at 60ms because it stays for 500.
  test('a window closed before its motion began does not appear', () => {
    const box = new Window({ ident: 'box', html: '' }).open();
    box.close();
    vi.advanceTimersByTime(60);
    expect(box.node!.classList.contains('open')).toBe(false);
  });

  // With `true` a press inside closes too, with `outside` it does not, and with `false` no press
  // is listened for at all.
  test.each([
    [true, '#outside', false],
    [true, 'b', false],
    ['outside', '#outside', false],
    ['outside', 'b', true],
    [false, '#outside', true],
  ] as const)('closeOnClick %s and a press on %s: open is %s', (closeOnClick, selector, isOpen) => {
    const box = new Window({ ident: 'box', html: '<b>hi</b>', closeOnClick }).open();
    press(selector);
    expect(box.isOpen).toBe(isOpen);
    box.close();
  });

  test('a press on a banner closes nothing else', async () => {
    const banner = await displayTopMessage({ html: '<b>Offline</b>' });
    const box = new Window({ ident: 'box', html: '', closeOnClick: true }).open();
    press('.top-message b');
    expect(box.isOpen).toBe(true);
    box.close();
    banner.close({ disableClosingAnimation: true });
  });

  // The closed banner is still in the page for the second click. `close` stops the event before it
  // looks whether the window is open, or that click would go on to the banner.
  test('two presses on the cross of a banner do nothing of what a press on the banner does', async () => {
    const onclick = vi.fn();
    const banner = await displayTopMessage({ html: '<b>Reload</b>', onclick });
    for (const selector of ['.closing-x', '.closing-x', '.top-message b']) press(selector, 'click');
    expect(onclick).not.toHaveBeenCalled();
    expect(banner.isOpen).toBe(false);
    vi.advanceTimersByTime(500);
  });

  // Only a `click` is sent, no `mousedown`, so it is the cross's own listener that closes.
  test.each([true, 'outside', false] as const)('the cross closes with closeOnClick %s', (closeOnClick) => {
    const box = new Window({ ident: 'box', html: '', closeOnClick }).open();
    press('.closing-x', 'click');
    expect(box.isOpen).toBe(false);
  });

  test('key presses stay inside a window that asks for them', () => {
    const heard = vi.fn();
    document.body.addEventListener('keydown', heard);
    const box = new Window({ ident: 'box', html: '<input>', keyboard: true }).open();
    document.querySelector('input')!.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true }));
    expect(heard).not.toHaveBeenCalled();
    box.close();
    // The input is still in the page after closing, but the window's key listener is gone at once,
    // so the key reaches the body.
    document.querySelector('input')!.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true }));
    expect(heard).toHaveBeenCalledOnce();
    document.body.removeEventListener('keydown', heard);
  });

  // A main heading wins over the window's label, a lesser heading does not, and without a label
  // the lesser one serves.
  test.each([
    ['its main heading', 'Prague', 'h1', 'Forecast'],
    ['what it is called', 'Forecast', 'h2', 'Forecast'],
    ['its first heading', 'Prague', 'h2', undefined],
  ])('who comes into a window by keys hears %s', (_, name, heading, label) => {
    const button = document.body.appendChild(document.createElement('button'));
    button.focus();
    const box = new Window({ ident: 'box', html: `<${heading}>Prague</${heading}>`, keyboard: true });
    // Mounted ahead of `open`, because the label must be there when the focus goes in and the name
    // is chosen.
    box.mount();
    if (label) Object.assign(box.node!, { role: 'group', ariaLabel: label });
    box.open();
    expect(page.getByRole('group', { name, exact: true }).element()).toBe(document.activeElement);
    box.close();
  });

  test('the focus of who moves by keys goes in and, with Escape, back to what the window hid', () => {
    // Adding to `innerHTML` parses the body anew, so it comes before the button is made. A hidden
    // button cannot take the focus: it returns only if the body class is removed first.
    document.body.innerHTML += '<style>.onwindow-box > button { visibility: hidden }</style>';
    const button = document.body.appendChild(document.createElement('button'));
    button.focus();
    const box = new Window({ ident: 'box', html: '<h1>Settings</h1><input>', keyboard: true }).open();
    expect(document.activeElement).toBe(box.node);
    expect(page.getByRole('group', { name: 'Settings', exact: true }).element()).toBe(box.node);
    const input = document.querySelector('input')!;
    input.focus();
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    expect([box.isOpen, document.activeElement]).toEqual([false, button]);
    button.remove();
  });

  test.each<[string, (button: HTMLButtonElement) => void]>([
    ['removed', (button) => button.remove()],
    ['hidden', (button) => (button.hidden = true)],
    ['disabled', (button) => (button.disabled = true)],
  ])('a button that its own press has %s leaves the keys to its window', async (_, press) => {
    // The browser may move the focus off a hidden or disabled button only some time later, and the
    // poll below needs real time to wait for that.
    vi.useRealTimers();
    const heard = vi.fn();
    document.body.addEventListener('keydown', heard);
    const opener = document.body.appendChild(document.createElement('button'));
    opener.focus();
    const box = new Window({ ident: 'box', html: '<button></button>', keyboard: true }).open();
    const button = box.node!.querySelector('button')!;
    button.focus();
    // The row's own function, not the helper of that name above.
    press(button);
    await expect.poll(() => document.activeElement).toBe(document.body);
    const strike = (key: string) =>
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    strike('w');
    // The window first takes the focus itself and then gets the key, so that closing finds the
    // focus inside and hands it to the opener.
    strike('Escape');
    expect(heard).not.toHaveBeenCalled();
    expect([box.isOpen, document.activeElement]).toEqual([false, opener]);
    strike('w');
    expect(heard).toHaveBeenCalledOnce();
    document.body.removeEventListener('keydown', heard);
    opener.remove();
  });

  test('a window that comes again takes no keys for what had the focus the last time', () => {
    const heard = vi.fn();
    document.body.addEventListener('keydown', heard);
    const box = new Window({ ident: 'box', html: '', keyboard: true }).open();
    // The cross is the only button here. If it were remembered after closing, it would have no box
    // on the page and look like a focus lost by its own work, and the window would swallow the
    // `w`.
    box.node!.querySelector('button')!.focus();
    box.close({ disableClosingAnimation: true });
    box.open();
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'w', bubbles: true }));
    expect(heard).toHaveBeenCalledOnce();
    box.close();
    document.body.removeEventListener('keydown', heard);
  });

  // The `keyCode` decides: 229 leaves the window open with or without `isComposing`, while
  // `isComposing` with 27 closes it.
  test.each([
    ['closes it', {}, false],
    ['beside a word that Android still composes closes it', { isComposing: true, keyCode: 27 }, false],
    ['that is for letters being composed does not', { isComposing: true, keyCode: 229 }, true],
    ['that Safari sends when they are done does not', { keyCode: 229 }, true],
  ])('an Escape %s', (_, event, isOpen) => {
    const box = new Window({ ident: 'box', html: '<input>', keyboard: true }).open();
    const input = document.querySelector('input')!;
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, ...event }));
    expect(box.isOpen).toBe(isOpen);
    box.close();
  });

  // A field keeps its Escape even beside a popup. A window that holds work, or shows no cross, is
  // not closed from outside.
  test.each([
    ['button', {}, false],
    ['input', {}, true],
    ['button', { holdsWork: true }, true],
    ['button', { isPopup: true }, false],
    ['input', { isPopup: true }, true],
    ['button', { isPopup: true, hideClosingX: true }, true],
  ])('an Escape on a %s beside a window with %o is left to it: %s', (tag, options, isLeft) => {
    const beside = document.body.appendChild(document.createElement(tag));
    const heard = vi.fn();
    beside.addEventListener('keydown', heard);
    const box = new Window({ ident: 'box', html: '', keyboard: true, ...options }).open();
    beside.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    // A key that the window takes is stopped on its way down, so the element beside it hears it
    // only when it is left to it.
    expect([box.isOpen, heard.mock.calls.length]).toEqual([isLeft, Number(isLeft)]);
    box.close();
  });

  // Windows are kept in the order of opening. Popups go first, from the last one back, then the
  // panes likewise.
  test('an Escape beside several windows closes one: the last popup, else the last window', () => {
    const idents = ['pane', 'popup', 'last-popup', 'last-pane'];
    const boxes = idents.map((ident) =>
      new Window({ ident, html: '', keyboard: true, isPopup: ident.endsWith('popup') }).open(),
    );
    const strike = () => {
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
      return boxes.filter(({ isOpen }) => isOpen).map(({ ident }) => ident);
    };
    // Each call closes one window and returns those still open, so the order of the calls matters.
    expect([strike(), strike(), strike(), strike()]).toEqual([
      ['pane', 'popup', 'last-pane'],
      ['pane', 'last-pane'],
      ['pane'],
      [],
    ]);
  });

  // The menu notes the button, and the box notes the menu's entry followed by what the menu had
  // noted. With the entry gone from the page, the button is the first one left to return to.
  test('from a menu the focus goes on, and back past the menu', () => {
    const button = document.body.appendChild(document.createElement('button'));
    button.focus();
    const menu = new Window({ ident: 'menu', html: '<button id="entry">' }).open();
    document.getElementById('entry')!.focus();
    const box = new Window({ ident: 'box', html: '', keyboard: true }).open();
    menu.close({ disableClosingAnimation: true });
    expect(document.activeElement).toBe(box.node);
    box.close();
    expect(document.activeElement).toBe(button);
    button.remove();
  });

  test('what no button has opened leaves the focus to the map', () => {
    // The `tabindex` lets the canvas take the focus at all. The window has noted no opener, so the
    // map is the fallback.
    document.body.innerHTML += '<div id="tessera-map"><canvas tabindex="0"></canvas></div>';
    const box = new Window({ ident: 'box', html: '<button></button>', keyboard: true }).open();
    const button = box.node!.querySelector('button')!;
    button.focus();
    button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    expect(document.activeElement).toBe(document.querySelector('canvas'));
  });

  // Expected are the places reached by Shift+Tab from the first field and by Tab from the cross.
  // Where the popup does not hold the focus, it stays put, since a scripted Tab moves nothing.
  test.each([
    ['goes round in a popup that darkens the page', 'plugin-popup--with-background', ['cross', 'first']],
    ['leads out of any other', 'plugin-popup', ['first', 'cross']],
  ])('Tab %s', (_, className, expected) => {
    // The heading, the disabled button and the hidden link are no stops for Tab, so the input has
    // to count as the first.
    const html = '<h1 tabindex="-1"></h1><input id="first"><button disabled></button><a hidden href="#"></a>';
    const box = new Window({ ident: 'box', html, className, keyboard: true }).open();
    const first = document.getElementById('first')!;
    const cross = box.node!.querySelector<HTMLElement>('.closing-x')!;
    cross.id = 'cross';
    const strikeAt = (element: HTMLElement, shiftKey: boolean) => {
      element.focus();
      element.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', shiftKey, bubbles: true }));
      return document.activeElement!.id;
    };
    expect([strikeAt(first, true), strikeAt(cross, false)]).toEqual(expected);
    expect(strikeAt(first, false)).toBe('first');
    box.close();
  });

  // The error comes while the element is being made, before the body class, the listeners and
  // `isOpen` are set.
  test('without its attach point it says so and leaves nothing behind', () => {
    const box = new Window({ ident: 'box', html: '', attachPoint: '#nowhere' });
    expect(() => box.open()).toThrow('Cannot create node for Window box, target element does not exist.');
    expect(document.body.className).not.toContain('onwindow-box');
    expect(box.isOpen).toBe(false);
  });
});

describe('the top message', () => {
  const banners = () => [...document.querySelectorAll('.top-message')].map((node) => node.textContent);

  test('shows one banner at a time, the latest', async () => {
    void displayTopMessage({ html: 'one', type: 'error' });
    expect(banners()).toEqual(['one']);
    void displayTopMessage({ html: 'two', timeout: 5000 });
    expect(banners()).toEqual([]);
    // The async form also lets promises run between timers, which the second banner needs to
    // appear.
    await vi.advanceTimersByTimeAsync(200);
    expect(banners()).toEqual(['two']);
    // Covers the timeout of 5000ms and the 500ms that a closed banner stays.
    await vi.advanceTimersByTimeAsync(5500);
    expect(banners()).toEqual([]);
  });

  test('its buttons do their work without a click on the banner', async () => {
    const [onclick, bannerClick, onclose] = [vi.fn(), vi.fn(), vi.fn()];
    const label = '<i>Yes</i>';
    await displayTopMessage({
      html: 'Sure?',
      buttons: [{ label, onclick, closeOnClick: true, primary: true }],
      onclick: bannerClick,
      onclose,
    });
    const button = document.querySelector('[data-top-message-button="0"]')!;
    // The label comes out as plain text, tags included, and is not read as markup.
    expect(button.textContent).toBe(label);
    press('[data-top-message-button="0"]', 'click');
    // The button's own work once, the banner's click never, and one closing through the button's
    // `closeOnClick`.
    expect([onclick, bannerClick, onclose].map((mock) => mock.mock.calls.length)).toEqual([1, 0, 1]);
    await vi.advanceTimersByTimeAsync(500);
  });
});
