export interface TopMessageButton {
  label: string;
  onclick?: () => void;
  closeOnClick?: boolean;
  primary?: boolean;
  href?: string;
}

export interface TopMessage {
  /** Markup: values from outside go through `sanitizeHTML` first. */
  html: string;
  type: 'success' | 'error' | 'warning';
  timeout?: number;
  hideClosingX?: boolean;
  buttons?: TopMessageButton[];
  onclick?: () => void;
  /** `ev` is the press of a user who closes it; another message may also take its place. */
  onclose?: (options: { ev?: Event }) => void;
}

/** What the foundation asks of the layers above it. */
export interface AppServices {
  displayTopMessage: (message: TopMessage) => Promise<{ isOpen: boolean; close(): void }> | undefined;
  openWindow: (options: { ident: string; className: string; html: string }) => unknown;
  /** Version of the GPU context that the map draws with. */
  getGpuContext: () => 'WGL1' | 'WGL2';
  /** Yields what tells whether the user has gone on to another screen since. */
  noteScreens: () => () => boolean;
}

const nothing: AppServices = {
  displayTopMessage: () => undefined,
  openWindow: () => {},
  getGpuContext: () => 'WGL1',
  noteScreens: () => () => false,
};

export let appServices = nothing;

/** Comes before the modules that start requests, whose failures may need a message. */
export function init(services: Partial<AppServices>): void {
  appServices = { ...nothing, ...services };
}
