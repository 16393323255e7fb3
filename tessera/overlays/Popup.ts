/*
 * Shows a card above a position or a source layer and pans the map until the card is in view.
 * `openOn` closes the map's current popup if that one permits it and takes its place in `_popup`,
 * then lets the base class add the layer. The base class's `_update` runs the steps supplied here
 * in a fixed order: `_updateLayout` measures `_containerWidth`, `_updatePosition` derives
 * `_containerLeft` and `_containerBottom`, and `_adjustPan` relies on all three. Opening and
 * closing are announced on the map first, then on the source.
 */
import { DomEvent } from '../dom/DomEvent';
import { DomUtil } from '../dom/DomUtil';
import { PointTSR, toPoint, type PointForm } from '../geometry/PointTSR';
import { requireMap } from '../base/requireMap';
import { describePoint, type Precision } from '../files/writeGeoJSON';
import { Path } from '../vectors/Path';
import { Marker } from '../markers/Marker';
import { DivOverlay, type DivOverlayOptions } from './DivOverlay';
import type { FacadeListener, FacadeListenerMap } from '../base/FacadeEvented';
import type { TesseraMap } from '../map/TesseraMap';
import type { Feature } from 'geojson';

export interface PopupOptions extends DivOverlayOptions {
  maxWidth: number;
  /** Wins over `maxWidth`. */
  minWidth: number;
  /** Taller content scrolls. */
  maxHeight: number | null;
  /** Pans the map until the popup is in view. */
  autoPan: boolean;
  autoPanPaddingTopLeft: PointForm | null;
  autoPanPaddingBottomRight: PointForm | null;
  autoPanPadding: PointForm;
  /** Pans it back into view after every move of the map. */
  keepInView: boolean;
  closeButton: boolean;
  closeButtonLabel: string;
  /** Closes when another popup opens. */
  autoClose: boolean;
  /** Closes on a click on the map; without a value the map's `closePopupOnClick` decides. */
  closeOnClick: boolean | null | undefined;
}

/**
 * A single constant, so that `off` is given the same function as `on`.
 */
const stopPropagation = DomEvent.stopPropagation as FacadeListener;

/** A card with a tip that points at a position. */
export class Popup extends DivOverlay {
  static override defaultOptions: PopupOptions = {
    ...DivOverlay.defaultOptions,
    pane: 'popupPane',
    offset: [0, 7],
    maxWidth: 300,
    minWidth: 50,
    maxHeight: null,
    autoPan: true,
    autoPanPaddingTopLeft: null,
    autoPanPaddingBottomRight: null,
    autoPanPadding: [5, 5],
    keepInView: false,
    closeButton: true,
    closeButtonLabel: 'Close popup',
    autoClose: true,
    closeOnClick: false,
  };

  declare options: PopupOptions;
  /** Whether the next end of a move belongs to the popup's own panning. */
  _autopanning = false;
  _wrapper?: HTMLElement;
  _tipContainer?: HTMLElement;
  _tip?: HTMLElement;
  _closeButton?: HTMLElement;

  override getEvents(): FacadeListenerMap {
    // A plain `false` stands and the map is not asked; only null and undefined fall through.
    // Spreading a falsy value below adds no listener.
    const closeOnClick = this.options.closeOnClick ?? this.tesseraMap?.options.closePopupOnClick;
    return {
      ...super.getEvents(),
      ...(closeOnClick && { preclick: this.close }),
      ...(this.options.keepInView && { moveend: this._adjustPan }),
    };
  }

  override onAdd(map: TesseraMap): void {
    super.onAdd(map);
    map.fire('popupopen', { popup: this });
    if (!this._source) return;
    this._source.fire('popupopen', { popup: this }, true);
    // Else a press on the source would reach the map and close the popup before the source's click.
    if (!(this._source instanceof Path)) this._source.on('preclick', stopPropagation);
  }

  override onRemove(map: TesseraMap): void {
    super.onRemove(map);
    map.fire('popupclose', { popup: this });
    if (!this._source) return;
    this._source.fire('popupclose', { popup: this }, true);
    this._source.off('preclick', stopPropagation);
  }

  override openOn(map?: TesseraMap | null): this {
    const target = map ?? this._source?.tesseraMap;
    // A popup already open on this map must not close itself as the current one.
    if (target && !target.hasLayer(this)) {
      const current = target._popup as Popup | null;
      // The option of the popup that is open decides, not that of the one being opened.
      if (current?.options.autoClose) target.closePopup(current);
      target._popup = this;
    }
    // Without a target the base class throws its `NoMapError`.
    return super.openOn(target);
  }

  override toGeoJSON(precision?: Precision): Feature {
    return describePoint(this, precision);
  }

  _initLayout(): void {
    const container = DomUtil.create('div', 'tessera-popup');
    DomUtil.addClass(container, this.options.className);
    this._container = container;
    this._wrapper = DomUtil.create('div', 'tessera-popup-content-wrapper', container);
    this._contentNode = DomUtil.create('div', 'tessera-popup-content', this._wrapper);
    // Clicks inside the card stay there and do not count as clicks on the map. The same goes for
    // the wheel over the content, which is left to scroll it.
    DomEvent.disableClickPropagation(container);
    DomEvent.disableScrollPropagation(this._contentNode);
    this._tipContainer = DomUtil.create('div', 'tessera-popup-tip-container', container);
    this._tip = DomUtil.create('div', 'tessera-popup-tip', this._tipContainer);
    if (this.options.closeButton) this._closeButton = this.createCloseButton(container);
  }

  _updateLayout(): void {
    const node = this._contentNode;
    if (!node || !this._container) return;
    const { maxWidth, minWidth, maxHeight } = this.options;
    // Clears the size of the last layout, so that the content shows its natural width on one line.
    node.style.width = '';
    node.style.height = '';
    node.style.whiteSpace = 'nowrap';
    // With the default limits of 50 and 300, a natural width of 420 becomes 300 and one of 20
    // becomes 50.
    const width = Math.max(Math.min(node.offsetWidth, maxWidth), minWidth);
    // `offsetWidth` is a whole number; the extra pixel keeps a line of 120.4 pixels from wrapping
    // at 120.
    node.style.width = `${width + 1}px`;
    node.style.whiteSpace = '';
    // Measured after lines may wrap again, at the final width. Without a `maxHeight` nothing is
    // too tall.
    const isTooTall = Boolean(maxHeight && node.offsetHeight > maxHeight);
    if (isTooTall) node.style.height = `${maxHeight}px`;
    node.classList.toggle('tessera-popup-scrolled', isTooTall);
    this._containerWidth = this._container.offsetWidth;
  }

  _updatePosition(): void {
    const map = this.tesseraMap;
    if (!map || !this._container || !this._latlng) return;
    const anchor = this._source instanceof Marker ? this._source._getPopupAnchor() : [0, 0];
    const point = map
      .latLngToLayerPoint(map._toNearestCopy(this._latlng))
      .add(this.options.offset)
      .add(anchor);
    // Placed by its bottom edge, so the card grows upwards and the tip stays put. With the point
    // at 200, 150 and a width of 301, bottom is -150 and left is 200 - 151 = 49.
    this._containerBottom = -point.y;
    this._containerLeft = point.x - Math.round(this._containerWidth / 2);
    this._container.style.bottom = `${this._containerBottom}px`;
    this._container.style.left = `${this._containerLeft}px`;
  }

  _adjustPan(): void {
    const { options, _container: container } = this;
    if (!options.autoPan || !container) return;
    // With `keepInView` the popup's own panning ends in a `moveend` that calls this method again;
    // the flag lets that one call pass without another pan.
    if (this._autopanning) {
      this._autopanning = false;
      return;
    }
    const map = requireMap(this, '_adjustPan');
    // `offsetHeight` leaves the margin out. A value that is not a number counts as 0.
    const marginBottom = parseInt(getComputedStyle(container).marginBottom, 10) || 0;
    const height = container.offsetHeight + marginBottom;
    // The card's top left corner, first in the layer: a bottom of -150 and a height of 120 give a
    // y of -120 + 150 = 30.
    const corner = map.layerPointToContainerPoint(
      new PointTSR(this._containerLeft, -height - this._containerBottom).add(DomUtil.getPosition(container)),
    );
    // The padding of one corner wins over the general one.
    const before = toPoint(options.autoPanPaddingTopLeft ?? options.autoPanPadding);
    const after = toPoint(options.autoPanPaddingBottomRight ?? options.autoPanPadding);
    const view = map.getSize();
    const x = getOverhang(corner.x, this._containerWidth, view.x, before.x, after.x);
    const y = getOverhang(corner.y, height, view.y, before.y, after.y);
    if (!x && !y) return;
    // Only then does anything listen to `moveend`; otherwise the flag would stay set and swallow
    // the next adjustment.
    if (options.keepInView) this._autopanning = true;
    map.fire('autopanstart').panBy([x, y]);
  }

  private createCloseButton(container: HTMLElement): HTMLElement {
    DomUtil.addClass(container, 'tessera-popup-closable');
    const button = DomUtil.create('a', 'tessera-popup-close-button', container);
    button.setAttribute('role', 'button');
    button.setAttribute('aria-label', this.options.closeButtonLabel);
    button.href = '#close';
    button.innerHTML = '<span aria-hidden="true">&#215;</span>';
    DomEvent.on(button, 'click', (event) => {
      // Otherwise the link would put its `#close` into the page's address.
      DomEvent.preventDefault(event);
      this.close();
    });
    return button;
  }
}

/** How far the view must move for a stretch to lie within it; when it is too long, its start wins. */
function getOverhang(start: number, length: number, view: number, before: number, after: number): number {
  // In a view of 400 with paddings of 5, a start of 350 and a length of 100 give 55. A start of 3
  // gives -2, back towards the start. A length of 500 from 10 reaches 115 too far, which would
  // push the start out, so the result is 5 and the start lands on its padding.
  const beyondEnd = Math.max(0, start + length + after - view);
  return start - beyondEnd - before < 0 ? start - before : beyondEnd;
}
