import { testNetworkConnection } from '../../foundation/network/connection';
import { logError } from '../../foundation/network/errors';
import { loadLangFile, type TextGroup } from '../../foundation/texts/trans';
import { isAfterTap, painted } from '../../foundation/utils/opening';
import { importBuiltInModule, type OpenParams, type PluginModule } from '../pluginModules';
import type { PluginName } from '../plugins';
import { importOutside } from './importOutside';
import type { CloseOptions } from '../windows/Window';

/** Parts of the screen that one plugin at a time occupies. */
export type Pane =
  | 'bottom'
  | 'rhpane'
  | 'fullscreen-mobile'
  | 'top'
  | 'center'
  | 'small-bottom'
  | 'small-bottom-bottom'
  | 'nearest'
  | 'embedded';

export interface OpenOptions {
  params?: OpenParams;
  disableOpeningAnimation?: boolean;
  /** Comes once it has loaded, right before it is shown: until then what is there stays. */
  makeRoom?: () => void;
  qs?: unknown;
}

export interface PluginOptions {
  ident: PluginName;
  /** Without one, opening the plugin closes nothing. */
  pane?: Pane;
  /** Groups of texts that the plugin shows. */
  langFiles?: TextGroup[];
  /** Address of a module from outside; a plugin of this build is found by its folder. */
  location?: string;
  /** Ignores every request to close. */
  neverClose?: boolean;
  /** Closes the phone's picker and keeps it away while it is open. */
  disableMobilePicker?: boolean;
  close?: Plugin['close'];
  paramsChanged?: Plugin['paramsChanged'];
  redraw?: Plugin['redraw'];
}

/** Sets the options that were given; the others leave the defaults in place. */
export function applyOptions(target: object, options: object): void {
  for (const [name, value] of Object.entries(options)) {
    if (value !== undefined) Object.assign(target, { [name]: value });
  }
}

/** An entry of the plugin registry: code that is loaded when it is first needed. */
export class Plugin {
  static readonly iAm: string = 'plugin';

  readonly ident: PluginName;
  pane: Pane | undefined;
  langFiles: TextGroup[] = [];
  location: string | undefined;
  neverClose = false;
  disableMobilePicker = false;
  isOpen = false;
  isLoaded = false;
  loading = false;
  /** The module's exports. */
  plugin: PluginModule | undefined;
  protected pending: Promise<boolean> | undefined;

  constructor(options: PluginOptions) {
    this.ident = options.ident;
    applyOptions(this, options);
  }

  get isPending(): boolean {
    return this.loading;
  }

  /** Whether it is on the screen, or will be once it has loaded. */
  get isOpenOrOpening(): boolean {
    return this.isOpen;
  }

  /** Loads texts and module once; after a failure the next call tries again. */
  load(): Promise<boolean> {
    if (this.isLoaded) return Promise.resolve(true);
    if (this.loading && this.pending) return this.pending;
    this.loading = true;
    this.pending = this.loadOnce().finally(() => (this.loading = false));
    return this.pending;
  }

  open(_options?: OpenOptions): Promise<unknown> {
    return this.load();
  }

  close(_options?: CloseOptions): void {}

  redraw(): void {}

  paramsChanged(_params?: unknown): void {}

  onRenderStart(_params?: unknown): void {}

  private async loadOnce(): Promise<boolean> {
    const texts = Promise.all(['main' as const, ...this.langFiles].map(loadLangFile)).catch(
      (error: unknown) => {
        logError('plugin', `Failed to load language dependencies: ${this.ident}`, error);
        throw error;
      },
    );
    texts.catch(() => {}); // Whoever waits for them below hears of it.
    // The code keeps a slow phone busy, so the tap is answered first.
    if (isAfterTap()) await painted();
    // What others have written may read its texts as it starts.
    if (this.location) await texts;
    const module = this.importModule().catch((error: unknown) => {
      console.error(`Failed to load plugin: ${this.ident}`, error);
      void testNetworkConnection();
      throw error;
    });
    [this.plugin] = await Promise.all([module, texts]);
    this.isLoaded = true;
    if (!this.location) this.plugin.onload?.();
    return true;
  }

  protected importModule(): Promise<PluginModule> {
    return this.location ? importOutside(this.location) : importBuiltInModule(this.ident);
  }
}
