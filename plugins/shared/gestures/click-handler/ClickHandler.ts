import { broadcast, plugins } from '@kovraCore';

export interface ClickHandlerOptions {
  el: HTMLElement;
  stopPropagation?: boolean;
  click?: (...parts: string[]) => void;
}

const pluginRequests = new Set(['rqstOpen', 'rqstClose', 'rqstToggle']);
/** The markup may come from a server, which must not drive the whole bus. */
const openEvents = new Set(['back2home']);

/**
 * Runs what the nearest `data-do` attribute above a click names: `bcast,<event>` and `rqstOpen,<ident>` go to the
 * bus if it is an event that is open to all or a screen of the app; every other action goes to `click`.
 */
export class ClickHandler {
  readonly el: HTMLElement;
  private readonly stopPropagation: boolean;

  constructor({ el, stopPropagation = false, click }: ClickHandlerOptions) {
    this.initProperties();
    this.el = el;
    this.stopPropagation = stopPropagation;
    if (click) this.click = click;
    el.addEventListener('click', this.onClick);
  }

  /** For subclasses: runs before anything else. */
  protected initProperties(): void {}

  click(..._parts: string[]): void {}

  destroy(): void {
    this.el.removeEventListener('click', this.onClick);
  }

  private readonly onClick = (event: MouseEvent) => {
    const { target } = event;
    if (!(target instanceof HTMLElement || target instanceof SVGElement)) return;
    if (this.stopPropagation && !target.closest('a')?.getAttribute('href')) stop(event);

    for (
      let element: Element | null = target;
      element && element !== this.el;
      element = element.parentElement
    ) {
      const action = element.getAttribute('data-do');
      if (!action) continue;
      const [name = '', ...rest] = action.split(',');
      if (name !== 'bcast' && !pluginRequests.has(name)) return this.click(name, ...rest);
      const [subject = ''] = rest;
      // The names come from markup, which the types of the bus can't reach.
      const emit = broadcast.emit.bind(broadcast) as unknown as (event: string, ...values: string[]) => void;
      if (name === 'bcast' && openEvents.has(subject)) emit(subject);
      else if (name !== 'bcast' && Object.hasOwn(plugins, subject)) emit(name, ...rest);
      else return;
      return stop(event);
    }
  };
}

function stop(event: Event) {
  event.preventDefault();
  event.stopPropagation();
}
