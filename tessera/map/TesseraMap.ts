/*
 * Joins the facade's layers, panes, controls and overlays to one engine map. Layers are kept in a
 * table by their stamp and draw into panes, which lie in the engine's canvas container, while the
 * controls stand beside it in the outer container. Layers of the engine itself go through
 * LayerOrdering, which must change together with the engine's own order, so they should be added,
 * moved and removed by the methods here. Engine events are fired again as facade events. After
 * remove the engine map is gone and the map cannot be used again.
 */
import '../tessera.css';
import { browserFlags } from '../dom/browserFlags';
import { DomUtil } from '../dom/DomUtil';
import { hasStyle } from '../engine';
import { LayerOrdering } from './LayerOrdering';
import { MapPageEvents } from './MapPageEvents';
import { PointTSR } from '../geometry/PointTSR';
import { stamp } from '../base/stamp';
import { ZoomControl } from './ZoomControl';
import type { AddLayerObject, ErrorEvent } from 'maplibre-gl';
import type { ControlCorner, FacadeControl } from '../base/FacadeControl';
import type { FacadeLayer } from '../base/FacadeLayer';
import type { LatLngForm } from '../geometry/LatLng';
import type { MapOptions } from './mapOptions';
import type { Overlay, OverlayClass, OverlayContent, RendererClass } from '../overlays/overlayContract';

const paneNames = ['tilePane', 'overlayPane', 'shadowPane', 'markerPane', 'tooltipPane', 'popupPane'];
const cornerNames: ControlCorner[] = ['topleft', 'topright', 'bottomleft', 'bottomright'];
/**
 * These pass from the engine to the facade under the same names, without the engine's event data.
 */
const refiredEvents = [
  ...['load', 'unload', 'zoomstart', 'zoom', 'zoomend', 'movestart', 'move', 'moveend'],
  ...['dragstart', 'drag', 'dragend'],
];

/** The app's map: facade layers in panes over an engine map, whose own layers stand in numbered buckets. */
export class TesseraMap extends MapPageEvents {
  /** Set when the package loads, as these classes are layers themselves. */
  static Popup: OverlayClass;
  static Tooltip: OverlayClass;
  static SVGRenderer: RendererClass;
  static CanvasRenderer: RendererClass;

  _layers: Record<number, FacadeLayer> = {};
  _layerOrdering = new LayerOrdering();
  /** Kept by the popups themselves. */
  _popup: Overlay | null = null;
  /**
   * Made when a path first needs it and nothing else names a renderer.
   */
  _renderer: FacadeLayer | null = null;
  /**
   * One renderer for each pane other than overlayPane that a path has asked for.
   */
  _paneRenderers: Record<string, FacadeLayer> = {};
  zoomControl?: ZoomControl;
  private _panes: Record<string, HTMLElement> = {};
  private _controlCorners: Partial<Record<ControlCorner, HTMLElement>> = {};
  /**
   * Its absence also marks the map as removed.
   */
  private _controlContainer?: HTMLElement;

  constructor(container: HTMLElement | string, options: Partial<MapOptions> = {}) {
    // The initial values of this class's fields are set when super returns, so the base
    // constructor cannot leave anything in them.
    super(container, options);
    Object.assign(this.engineMap, { _debugLayerOrdering: this._layerOrdering });
    const { maxBounds, layers } = this.options;
    if (maxBounds) this.setMaxBounds(maxBounds);
    this._followEngine();
    // Panes and control corners must exist before the layers of the options are added, since a
    // layer may look for its pane at once.
    this._createElements();
    this._listenToPage();
    this._refireEngineEvents();
    // Layer points count from the view; counted from the world's corner they would be too large to draw exactly.
    this._updateOrigin(true);
    this._chooseWorldCopies();
    for (const layer of Array.isArray(layers) ? layers : [layers]) this.addLayer(layer);
    this._updatePaneTranslation();
  }

  get tesseraMap(): this {
    return this;
  }

  /** Adding a layer that is on the map already changes nothing. */
  addLayer(layer: FacadeLayer): this {
    if (!layer?._layerAdd) throw new Error('The provided object is not a Layer.');
    const id = stamp(layer);
    if (this._layers[id]) return this;
    // Entered before the layer's own code runs, so hasLayer is already true there and adding the
    // same layer again from inside ends at the check above.
    this._layers[id] = layer;
    layer.beforeAdd?.(this);
    layer._layerAdd({ target: this });
    return this;
  }

  removeLayer(layer: FacadeLayer): this {
    if (!this.hasLayer(layer)) return this;
    // The layer cleans up while it is still in the table. Its map is cleared last, so listeners to
    // both events can still read it.
    layer.onRemove?.(this);
    delete this._layers[stamp(layer)];
    this.fire('layerremove', { layer });
    layer.fire('remove');
    layer.map = null;
    return this;
  }

  hasLayer(layer: FacadeLayer | null | undefined): boolean {
    return Boolean(layer && this._layers[stamp(layer)]);
  }

  eachLayer(callback: (layer: FacadeLayer) => void, context?: unknown): this {
    // The values are copied first, so the callback may add or remove layers; one removed on the
    // way is still visited. The order is that of the stamps, not of the adding.
    for (const layer of Object.values(this._layers)) callback.call(context, layer);
    return this;
  }

  createPane(name?: string, container: HTMLElement = this._mapPane): HTMLElement {
    // The name markerPane gives the classes tessera-pane and tessera-marker-pane. A pane without a
    // name gets its element but cannot be found by getPane.
    const className = name ? `tessera-pane tessera-${name.replace('Pane', '')}-pane` : 'tessera-pane';
    const pane = DomUtil.create('div', className, container);
    if (name) this._panes[name] = pane;
    return pane;
  }

  getPane(name: string): HTMLElement | undefined {
    return this._panes[name];
  }

  hasPane(name: string): boolean {
    return name in this._panes;
  }

  /** The live table: whoever removes a pane's element deletes its entry here. */
  getPanes(): Record<string, HTMLElement> {
    return this._panes;
  }

  /** The renderer that draws a path: its own, its pane's, or the map's. */
  getRenderer(path: FacadeLayer): FacadeLayer {
    const { pane, renderer: ownRenderer } = path.options as { pane?: string; renderer?: FacadeLayer };
    // The pane's renderer comes before the one in the map's options, so the latter serves paths in
    // overlayPane or without a pane.
    const renderer =
      ownRenderer ??
      this._getPaneRenderer(pane) ??
      this.options.renderer ??
      (this._renderer ??= this._createRenderer());
    // A renderer is put on the map when the first path asks for it, and again if it has been
    // removed since.
    if (!this.hasLayer(renderer)) this.addLayer(renderer);
    return renderer;
  }

  private _getPaneRenderer(pane?: string): FacadeLayer | undefined {
    if (!pane || pane === 'overlayPane') return undefined;
    return (this._paneRenderers[pane] ??= this._createRenderer({ pane }));
  }

  private _createRenderer(options?: { pane: string }): FacadeLayer {
    const { CanvasRenderer, SVGRenderer } = TesseraMap;
    return this.options.preferCanvas ? new CanvasRenderer(options) : new SVGRenderer(options);
  }

  openPopup(popup: Overlay | OverlayContent, latlng?: LatLngForm | null, options?: object): this {
    return this._openOverlay(TesseraMap.Popup, popup, latlng, options);
  }

  /** Without a popup, closes the one that is open. */
  closePopup(popup: Overlay | null = this._popup): this {
    popup?.close();
    // Closing some other popup leaves the note of the open one as it is.
    if (popup === this._popup) this._popup = null;
    return this;
  }

  openTooltip(tooltip: Overlay | OverlayContent, latlng?: LatLngForm | null, options?: object): this {
    return this._openOverlay(TesseraMap.Tooltip, tooltip, latlng, options);
  }

  closeTooltip(tooltip: Overlay): this {
    tooltip.close();
    return this;
  }

  private _openOverlay(
    Class: OverlayClass,
    content: Overlay | OverlayContent,
    latlng?: LatLngForm | null,
    options?: object,
  ): this {
    // A finished overlay is taken as it is and the options are ignored; they count when bare
    // content has to be wrapped in a new one.
    const overlay =
      content instanceof Class ? content : new Class(options).setContent(content as OverlayContent);
    // Without a place the overlay keeps the one it has.
    if (latlng) overlay.setLatLng(latlng);
    overlay.openOn(this);
    return this;
  }

  addControl(control: FacadeControl): this {
    control.addTo(this);
    return this;
  }

  removeControl(control: FacadeControl): this {
    control.remove();
    return this;
  }

  getControlCorner(name: ControlCorner): HTMLElement | undefined {
    return this._controlCorners[name];
  }

  /** Calls back once layers can be added to the engine: at once when they can be already. */
  whenReady(callback: (event: { target: TesseraMap }) => void, context?: unknown): this {
    const call = () => callback.call(context ?? this, { target: this });
    if (hasStyle(this.engineMap)) call();
    else this.engineMap.once('style.load', call);
    return this;
  }

  waitReady(): Promise<void> {
    // This promise does not reject; it stays open for as long as no style loads.
    return new Promise((resolve) => this.whenReady(() => resolve()));
  }

  remove(): this {
    // A second call ends here and changes nothing.
    if (!this._controlContainer) return this;
    this._stopListeningToPage();
    // Layers go while the engine map still works, as their clean-up may need it; the engine itself
    // goes last.
    for (const layer of Object.values(this._layers)) {
      // Removing a group removes its members as well.
      if (this.hasLayer(layer)) layer.remove();
    }
    this._layers = {};
    this._controlCorners = {};
    this._controlContainer.remove();
    this._controlContainer = undefined;
    this.engineMap.remove();
    return this;
  }

  /**
   * Adds a layer to the engine on top of its bucket, below every higher one; without a number, on top of all.
   * When the engine refuses it, the bookkeeping forgets it again.
   */
  addEngineOrderedLayerToBucket(layer: AddLayerObject, bucketNumber?: number | null): this {
    const { engineMap, _layerOrdering: ordering } = this;
    // The ordering comes first because it names the layer to go below. With A in 200 and B in 300,
    // a new layer for 200 is added before B, so it lands between them.
    const beforeId = ordering.addLayerAndGetBeforeId(layer.id, bucketNumber);
    const undo = () => {
      ordering.removeLayer(layer.id);
      if (engineMap.getLayer(layer.id)) engineMap.removeLayer(layer.id);
    };
    // The engine reports these refusals through its error event instead of throwing, and they are
    // told apart by the wording of its message. For an id that exists already, only the entry in
    // the ordering goes: the layer in the engine is the earlier one and must stay.
    const repair = ({ error }: ErrorEvent) => {
      if (error.message.includes('already exists on this map')) ordering.removeLayer(layer.id);
      else if (error.message.includes('before non-existing layer')) undo();
    };
    // Listening just for the time of the call keeps errors of other layers out; this relies on the
    // engine firing the event before addLayer returns.
    engineMap.on('error', repair);
    try {
      engineMap.addLayer(layer, beforeId);
    } catch (error) {
      undo();
      throw error;
    } finally {
      engineMap.off('error', repair);
    }
    return this;
  }

  moveEngineOrderedLayerToBucket(layerId: string, bucketNumber?: number | null): this {
    // Taken out first, so that the layer cannot be told to go below itself and comes on top of its
    // new bucket.
    this._layerOrdering.removeLayer(layerId);
    this.engineMap.moveLayer(layerId, this._layerOrdering.addLayerAndGetBeforeId(layerId, bucketNumber));
    return this;
  }

  /** The engine must have the layer. */
  removeEngineOrderedLayer(layerId: string): this {
    this._layerOrdering.removeLayer(layerId);
    this.engineMap.removeLayer(layerId);
    return this;
  }

  private _createElements(): void {
    const { engineMap } = this;
    // The engine listens for gestures on its canvas container, so a drag that starts on a pane's
    // element still moves the map.
    const container = DomUtil.create('div', 'tessera-container', engineMap.getCanvasContainer());
    for (const flag of ['touch', 'retina', 'safari'] as const) {
      if (browserFlags[flag]) container.classList.add(`tessera-${flag}`);
    }
    container.style.overflow = 'visible';
    // Must be the first pane, as createPane puts the others inside it unless told otherwise.
    this._mapPane = this.createPane('mapPane', container);
    DomUtil.setPosition(this._mapPane, new PointTSR(0, 0));
    for (const name of paneNames) this.createPane(name);

    const controls = DomUtil.create('div', 'tessera-control-container', engineMap.getContainer());
    this._controlContainer = controls;
    for (const name of cornerNames) {
      // For example, topleft becomes tessera-top tessera-left.
      const className = name.replace(/(top|bottom)(left|right)/, 'tessera-$1 tessera-$2');
      this._controlCorners[name] = DomUtil.create('div', className, controls);
    }
    // Comes after the corners, because addTo needs one to put the control in.
    if (this.options.zoomControl) this.zoomControl = new ZoomControl().addTo(this);
  }

  private _refireEngineEvents(): void {
    const { engineMap } = this;
    for (const type of refiredEvents) {
      engineMap.on(type, () => {
        this.fire(type);
        // Listeners to zoomend run before those to viewreset.
        if (type === 'zoomend') this.fire('viewreset');
      });
    }
    engineMap.on('resize', () => this.fire('resize', { newSize: this.getSize() }));
  }
}
