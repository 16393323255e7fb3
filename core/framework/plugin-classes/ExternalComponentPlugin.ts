/*
 * Turns the record of an installed plugin into the options of a component plugin, and puts a
 * question to the gallery before each opening from closed. The answer decides who goes on: the
 * installed version loads as usual, an unpublished plugin is removed, and a newer one that the
 * user accepts is installed and opened by the keeper in place of this object. Openings that
 * overlap share one check through `checking`, while `closingRequested` lets a close during the
 * check win. A gallery that fails or stalls counts as having no news.
 */
import * as errorLogger from '../../foundation/reports/errorLogger';
import * as http from '../../foundation/network/http';
import { device, isMobile, isTablet } from '../../foundation/page/rootScope';
import { t } from '../../foundation/texts/trans';
import { joinPath, templateHtml, wait } from '../../foundation/utils';
import { ComponentPlugin, type ComponentPluginOptions } from './ComponentPlugin';
import {
  isNewerVersion,
  type InstalledPlugin,
  type PluginSource,
} from '../../foundation/collections/records/installedPlugin';
import type { OpenOptions, Pane } from './Plugin';
import type { PluginName } from '../plugins';
import { displayTopMessage } from '../windows/topMessage';
import { Window } from '../windows/Window';

interface GalleryItem {
  name: string;
  status: string;
  version: string;
  /** Folder of the module. */
  url: string;
}

/** How a plugin asks for its own renewal and removal. */
export interface PluginKeeper {
  install: (url: string, source: PluginSource) => Promise<InstalledPlugin>;
  remove: (name: PluginName) => Promise<void>;
  open: (name: PluginName, params?: unknown) => void;
}

/** A gallery that stalls counts as one that can't be reached: the installed version opens. */
const patienceMs = 5000;

const attach = (name: string) => `[data-plugin="${name}"]`;

const small = {
  className: 'plugin-mobile-bottom-small',
  attachPoint: attach('bottom-below-controls-mobile'),
  pane: 'small-bottom-bottom' as Pane,
};
const side = { className: 'plugin-rhpane top-border', pane: 'rhpane' as Pane };

type Layout = Pick<ComponentPluginOptions, 'className' | 'attachPoint' | 'pane' | 'addMobileSlider'>;

/**
 * The outer key is the device, the inner one what the record asks for. The same word may mean
 * different places: `embedded` is the small strip at the bottom on a tablet, but a box above
 * `rhbottom` on a desktop.
 */
const layouts: Record<typeof device, Record<string, Layout>> = {
  mobile: {
    fullscreen: {
      className: 'plugin-mobile-bottom-slide top-border',
      pane: 'fullscreen-mobile',
      addMobileSlider: true,
    },
    small,
  },
  tablet: { rhpane: side, embedded: small },
  desktop: {
    rhpane: side,
    embedded: {
      className: 'fg-white bg-gray-dark rounded-box',
      attachPoint: attach('above-rhbottom'),
      pane: 'embedded',
    },
  },
};

function readLayout({ mobileUI, desktopUI, name }: InstalledPlugin): Layout {
  const wanted = isMobile ? mobileUI : desktopUI;
  // The wanted name comes from the record, so only own keys count. A plain lookup of "constructor"
  // would find what every object inherits and pass as a layout.
  const layout = Object.hasOwn(layouts[device], wanted) ? layouts[device][wanted] : undefined;
  if (!layout)
    throw new Error(`externalPlugins: ${name} asks for the layout "${wanted}", which does not exist`);
  return layout;
}

/** A plugin that somebody else wrote and the user installed. */
export class ExternalComponentPlugin extends ComponentPlugin {
  readonly addToContextmenu: boolean;
  readonly version: string | undefined;
  readonly widthOfRhPane: number;
  private readonly keeper: PluginKeeper;
  /** The gallery, or the user, is still asked; who opens it meanwhile waits for the same answer. */
  private checking: Promise<boolean> | undefined;

  constructor(ident: PluginName, record: InstalledPlugin, keeper: PluginKeeper) {
    // Throws before anything is set up, so a record with an unknown layout yields no plugin at
    // all.
    const layout = readLayout(record);
    // "/demo" and "demo" give the same path. Without a router path the options stay undefined, and
    // so set nothing.
    const path = record.routerPath ? joinPath('/plugin', record.routerPath.replace(/^\//, '')) : undefined;
    super({
      ...layout,
      ident,
      location: record.url,
      className: `${layout.className} dark-content`,
      title: record.title ?? 'External plugin',
      logUsage: true,
      router: path,
      path,
      singleclickPriority: record.listenToSingleclick ? 'high' : undefined,
      closesOnEscape: true,
      closeOnSwipeDown: false,
      closesOnSwipeRight: isTablet && layout.pane === 'rhpane',
    });
    this.keeper = keeper;
    this.addToContextmenu = record.addToContextmenu ?? false;
    this.version = record.version;
    // A missing width becomes NaN, which is not above 0, so it ends at 400 just as 0, -50 or
    // "wide" do; "500" is read as 500.
    const width = Number(record.desktopWidth);
    this.widthOfRhPane = width > 0 ? width : 400;
  }

  /**
   * Counts the wait for the gallery as opening, as `super.open` has not been called by then. A
   * request to close ends that at once, though the check itself still runs.
   */
  override get isOpenOrOpening(): boolean {
    return super.isOpenOrOpening || (this.checking !== undefined && !this.closingRequested);
  }

  override async open(options: OpenOptions = {}): Promise<boolean> {
    // Errors of foreign code are not ours to collect.
    errorLogger.suspendErrorLogging();
    // Nobody is asked about a newer version while they use this one.
    if (this.isOpen) return super.open(options);
    // Takes back an earlier close. It has to come before the check, which gives up where it finds
    // the flag set; so open, close and open again during one check still opens.
    this.closingRequested = false;
    // Whoever comes during the check joins it, so the user is asked once. It is cleared when it
    // settles, also after a failure, and the next opening from closed asks the gallery anew.
    this.checking ??= this.checkForNews(options).finally(() => (this.checking = undefined));
    if (!(await this.checking) || this.closingRequested) return false;
    // The cause is in the console, for the author.
    const isShown = await super.open(options).catch(() => false);
    // After a close in the meantime, not being shown is what the user wanted, and no message
    // comes.
    if (!isShown && !this.closingRequested) {
      void displayTopMessage({
        type: 'error',
        html: templateHtml(t.PLUGINS_OPEN_FAILED, { title: this.title }),
      });
    }
    return isShown;
  }

  /** Whether the installed version is the one to open; a newer one that the user wants opens by itself. */
  private async checkForNews(options: OpenOptions): Promise<boolean> {
    // Undefined if the gallery can't be reached or doesn't list the plugin: then neither branch
    // below applies and the installed version opens.
    const item = await this.findInGallery();
    if (this.closingRequested) return false;
    if (item?.status === 'unpublished') {
      const html = templateHtml(t.MSG_EXTERNAL_PLUGIN_UNPUBLISHED, { title: this.title ?? '' });
      void displayTopMessage({ type: 'error', html });
      // The plugin stays shut even if its removal fails.
      await this.uninstallPlugin().catch(() => {});
      return false;
    }
    if (
      item?.status === 'published' &&
      this.hasNewerVersion(item.version) &&
      (await this.showConfirmationWindow())
    ) {
      // A failed installation falls through to the end, where the installed version is let
      // through.
      try {
        // Under its old address the browser would give the old module.
        const address = `${item.url.replace(/\/+$/, '')}/plugin.min.js?version=${encodeURIComponent(item.version)}`;
        // Slashes at the end of the folder are cut, so that one is left before the file name. The
        // version is encoded to stay a single value: "1.0+2" is sent as "1.0%2B2".
        await this.keeper.install(address, 'gallery');
        this.keeper.open(this.ident as PluginName, options.params);
        // The keeper has been asked to open the new version, so this object must not open the old
        // one as well.
        return false;
      } catch (error) {
        console.error(`Failed to update ${this.ident}; the installed version opens`, error);
      }
    }
    return true;
  }

  hasNewerVersion(galleryVersion: string): boolean {
    return isNewerVersion(galleryVersion, this.version);
  }

  /** Asks whether to update; closing the question is a no. */
  showConfirmationWindow(): Promise<boolean> {
    const html = templateHtml(t.MSG_EXTERNAL_PLUGIN_UPDATE_AVAILABLE, { title: this.title ?? '' });
    return new Promise((resolve) => {
      const question: Window = new Window({
        ident: 'message-plugin-update-available',
        className: 'top-message top-border bg-gray-dark lh-15',
        isPopup: true,
        html: `<p class="center">${html}</p>
          <p class="center">${t.PLUGINS_UNTRUSTED}</p>
          <div class="top-message-buttons">
            <button class="button size-xs button--transparent" id="button-update-no">${t.NO}</button>
            <button class="button size-xs button--transparent" id="button-update-yes">${t.YES}</button>
          </div>`,
        onclose: () => resolve(false),
      });
      // Has to come before the loop, which looks for the buttons in the window's node.
      question.open();
      for (const [id, answer] of [
        ['no', false],
        ['yes', true],
      ] as const) {
        question.node!.querySelector(`#button-update-${id}`)!.addEventListener('click', () => {
          // The answer goes first, because closing the window answers no through `onclose`. A
          // promise keeps its first answer, so that later no changes nothing after a yes.
          resolve(answer);
          question.close();
        });
      }
    });
  }

  uninstallPlugin(): Promise<void> {
    return this.keeper.remove(this.ident as PluginName);
  }

  override getCss(): string {
    const node = `#plugin-${this.ident}`;
    const body = `.on${this.ident}`;
    const width = this.widthOfRhPane;
    // A pane 400 px wide moves the map 200 px to the left: half the width puts the map's centre in
    // the middle of what the pane leaves free.
    if (!isMobile && this.pane === 'rhpane') {
      return `${body} { --rhpane-width: ${width}px; }
        ${node} .plugin__content { padding-bottom: 100px; }
        ${body} #map-container { transform: translateX(-${width / 2}px); transition: transform 0.3s 0.2s; }`;
    }
    if (this.pane === 'embedded') {
      return `${node} { position: relative; width: 320px; max-height: 200px; overflow: auto;
          margin: var(--space-2) var(--space-3); border-radius: var(--radius-l);
          background: linear-gradient(var(--surface), var(--surface)); }
        ${node} > .closing-x { display: grid; }`;
    }
    if (this.pane === 'fullscreen-mobile') {
      return `${node} .plugin__content { padding: 0 10px 100px; }
        ${body} :is(#search, #plugin-picker-mobile, #logo-wrapper) { display: none; }
        ${body} #bottom-wrapper { visibility: hidden; transition: visibility 0s var(--slow); }`;
    }
    return '/* The place of the window says it all. */';
  }

  private async findInGallery(): Promise<GalleryItem | undefined> {
    try {
      const request = http.get<GalleryItem[]>('/plugins/list', { cache: false });
      // If the wait ends first there is no answer, and the result is undefined. The request isn't
      // called off; what it brings later is ignored.
      const answer = await Promise.race([request, wait(patienceMs)]);
      return answer?.data.find(({ name }) => name === this.ident);
    } catch {
      return undefined;
    }
  }
}
