import { type LayerIdent, layers } from '../../catalogue/layers';
import { overlays } from '../../catalogue/overlays';
import { broadcast } from '../../foundation/events/broadcast';
import type { RenderParams } from '../../foundation/events/busEvents';
import * as errors from '../../foundation/network/errors';
import { insist } from '../../foundation/network/insist';
import { offerNewStart } from '../../foundation/page/offerNewStart';
import { store } from '../../foundation/settings/store';
import { wait } from '../../foundation/utils';
import { getRegisteredPlugin, type Renderer } from './Renderer';
import { type RendererIdent, renderers } from './renderers';
import { MissingHourError } from './renderUtils';

/** How long a layer that is slow to prepare holds up the time control and those who read the others. */
const patienceMs = 1000;

const table = Object.values<Renderer>(renderers);
const rendererOf = (layer: LayerIdent) => layers[layer].renderer as RendererIdent;

/** The bottom control that the newest parameters ask for, and the one that was opened last. */
let wantedControl: { ident: string | undefined; hasBegun: boolean } | undefined;
let shownControl: string | undefined;
/** The renderers that the newest parameters ask for. */
let wantedRenderers: RendererIdent[] = [];

/** The renderers of the chosen overlay, without that of the isolines. */
export function getActiveRenderers(): RendererIdent[] {
  const idents = overlays[store.get('overlay')].layers ?? [];
  return [...new Set(idents.map(rendererOf))];
}

function getLayers({ overlay, isolinesOn, isolinesType }: RenderParams): LayerIdent[] {
  const idents = [...(overlays[overlay].layers ?? [])];
  if (idents.length && isolinesOn) idents.unshift(`${isolinesType}Isolines`);
  return idents;
}

/** The globe draws these itself; on the map that it covers they rest. */
const isCovered = (ident: RendererIdent) =>
  store.get('mapLibrary') === 'globe' && (ident === 'particles' || !renderers[ident].dependency);

/** One renderer that fails stops neither the others nor what follows them. */
async function updateRenderer(layer: LayerIdent, params: RenderParams, timestamp: number): Promise<void> {
  const ident = rendererOf(layer);
  const renderer: Renderer = renderers[ident];
  try {
    if (renderer.isOpen) {
      await renderer.paramsChanged(layer, params, timestamp);
      return;
    }
    await renderer.open(layer, params, timestamp);
  } catch (error) {
    if (error instanceof MissingHourError) return;
    errors.logError('renderCtrl', `Renderer ${ident} could not draw the layer ${layer}`, error);
  }
}

const getUserControl = (idents: readonly RendererIdent[]) =>
  idents.map((ident) => (renderers[ident] as Renderer).userControl).find(Boolean);

const getControlPlugin = (control: string | undefined) =>
  control && control !== 'none' ? getRegisteredPlugin(control) : undefined;

/** The former control stays until the next one can take its place at once. */
async function showWantedControl(): Promise<void> {
  const wanted = wantedControl;
  if (!wanted || wanted.hasBegun) return;
  wanted.hasBegun = true;
  const next = getControlPlugin(wanted.ident);
  const outcome = await insist(
    async () => next?.load(),
    () => wantedControl === wanted,
  );
  // Without it the time could not be chosen.
  if (outcome === 'gone') void offerNewStart();
  if (outcome !== 'loaded') return;
  if (shownControl !== wanted.ident) getControlPlugin(shownControl)?.close({ disableClosingAnimation: true });
  shownControl = wanted.ident;
  // Others may have closed it since, or opened it.
  if (!next?.isOpen) next?.open({ disableOpeningAnimation: true });
}

/** Shows these parameters at the present time, with the controls that belong to them. */
export async function draw(params: RenderParams): Promise<void> {
  const allLayers = getLayers(params);
  if (allLayers.length) {
    const layerIdents = allLayers.filter((layer) => !isCovered(rendererOf(layer)));
    const idents = layerIdents.map(rendererOf);
    wantedRenderers = idents;
    const control = getUserControl(allLayers.map(rendererOf));
    if (control !== wantedControl?.ident) wantedControl = { ident: control, hasBegun: false };
    // Its code arrives while the renderers open; whoever needs it hears of a failure.
    getControlPlugin(control)
      ?.load()
      .catch(() => {});
    for (const renderer of table) {
      if (renderer.isWanted && !idents.includes(renderer.ident as RendererIdent)) renderer.close(idents);
    }
    const timestamp = store.get('timestamp');
    const updates = layerIdents.map((layer) => updateRenderer(layer, params, timestamp));
    await Promise.race([Promise.all(updates), wait(patienceMs)]);
    // A newer change has its own control.
    if (wantedRenderers === idents) void showWantedControl();
  }
  broadcast.emit('redrawFinished', params);
}

/** Draws whatever the bus announces from now on. */
export function init(): void {
  broadcast.on('paramsChanged', draw);
  broadcast.on('redrawLayers', () => {
    for (const renderer of table) if (renderer.isOpen) renderer.redraw();
  });
}
