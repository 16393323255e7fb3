import { wait } from '../../foundation/utils';
import { Window, type CloseOptions } from './Window';

export interface TopMessageButton {
  label: string;
  href?: string;
  primary?: boolean;
  onclick?: (event: MouseEvent) => void;
  closeOnClick?: boolean;
}

export interface TopMessage {
  /** Markup: values from outside go in through `templateHtml` or `sanitizeHTML`. */
  html: string;
  type?: 'success' | 'error' | 'warning';
  /** Closes itself after this many ms. */
  timeout?: number;
  hideClosingX?: boolean;
  buttons?: TopMessageButton[];
  onclick?: () => void;
  onclose?: (options: CloseOptions) => void;
}

const classes = { success: 'bg-ok', error: 'bg-error', warning: 'bg-orange' };
const pauseMs = 200;

let current: Window | undefined;
let latestRequest = 0;

function createButton(button: TopMessageButton, index: number): HTMLElement {
  const element: HTMLElement = document.createElement(button.href ? 'a' : 'button');
  if (button.href) element.setAttribute('href', button.href);
  element.className = `button size-xs ${button.primary ? 'top-message-button--primary' : 'button--transparent'}`;
  element.setAttribute('role', 'button');
  element.dataset.topMessageButton = String(index);
  element.textContent = button.label;
  element.addEventListener('click', (event) => {
    event.stopPropagation();
    button.onclick?.(event);
    if (button.closeOnClick) current?.close();
  });
  return element;
}

/** Shows a banner at the top of the screen, in place of the one that is there. */
export async function displayTopMessage(message: TopMessage): Promise<Window> {
  const request = ++latestRequest;
  const { buttons = [], html, hideClosingX, onclick, onclose, timeout, type } = message;
  const banner: Window = new Window({
    ident: 'top-message',
    className: [
      'top-message fg-white',
      type && classes[type],
      onclick && 'clickable',
      buttons.length && 'top-message--asks',
    ]
      .filter(Boolean)
      .join(' '),
    html: `<div class="top-message-text">${html}</div>`,
    timeout,
    hideClosingX,
    onopen() {
      const node = banner.node!;
      node.setAttribute('role', type === 'error' ? 'alert' : 'status');
      // What greets the user stays, and the search, which ends when its box loses the focus.
      node.dataset.ignore = 'hp';
      node.addEventListener('mousedown', (event) => event.preventDefault());
      if (onclick) node.addEventListener('click', () => banner.isOpen && onclick());
      if (!buttons.length) return;
      const block = document.createElement('div');
      block.className = 'top-message-buttons';
      block.append(...buttons.map(createButton));
      node.querySelector('.top-message-text')!.after(block);
    },
    onclose,
    onclosed() {
      if (current === banner) current = undefined;
    },
  });
  if (current) {
    current.close({ disableClosingAnimation: true });
    await wait(pauseMs);
  }
  // Of several that waited for the same banner to go, the last one is shown.
  if (request === latestRequest) {
    current = banner;
    banner.open();
  }
  return banner;
}
