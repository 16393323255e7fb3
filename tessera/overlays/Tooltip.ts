/*
 * Places a small text box beside a position on the map and tells the map and the source layer when
 * it opens and closes. The base class drives it: adding it applies the opacity and links its
 * events to the source, removing it undoes that link. Positions are turned into layer points
 * first, then shifted by the size of the box, so the container must exist and be laid out before
 * it can be placed.
 */
import { DomUtil } from '../dom/DomUtil';
import { toPoint, type PointForm, type PointTSR } from '../geometry/PointTSR';
import { requireMap } from '../base/requireMap';
import { stamp } from '../base/stamp';
import { DivOverlay, type DivOverlayOptions } from './DivOverlay';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { TesseraMap } from '../map/TesseraMap';

export type TooltipDirection = 'top' | 'bottom' | 'left' | 'right' | 'center' | 'auto';

export interface TooltipOptions extends DivOverlayOptions {
  /** Side of the position; "auto" turns it towards the middle of the map. */
  direction: TooltipDirection;
  /** Shown all the time instead of on hover. */
  permanent: boolean;
  /** Follows the pointer. */
  sticky: boolean;
  opacity: number;
}

/** A short label beside a position. */
export class Tooltip extends DivOverlay {
  static override defaultOptions: TooltipOptions = {
    ...DivOverlay.defaultOptions,
    pane: 'tooltipPane',
    direction: 'auto',
    permanent: false,
    sticky: false,
    opacity: 0.9,
  };

  /**
   * `declare` emits no field, which could otherwise overwrite the options set by the base
   * constructor.
   */
  declare options: TooltipOptions;

  override getEvents(): FacadeListenerMap {
    // Spreading `false` adds nothing, so a permanent tooltip gets no closing listener from here.
    return { ...super.getEvents(), ...(!this.options.permanent && { preclick: this.close }) };
  }

  override onAdd(map: TesseraMap): void {
    super.onAdd(map);
    this.setOpacity(this.options.opacity);
    map.fire('tooltipopen', { tooltip: this });
    if (!this._source) return;
    // Lasts only while the tooltip is shown; `onRemove` takes the parent away again.
    this.addEventParent(this._source);
    this._source.fire('tooltipopen', { tooltip: this }, true);
  }

  override onRemove(map: TesseraMap): void {
    super.onRemove(map);
    map.fire('tooltipclose', { tooltip: this });
    if (!this._source) return;
    this.removeEventParent(this._source);
    this._source.fire('tooltipclose', { tooltip: this }, true);
  }

  setOpacity(opacity: number): this {
    // Kept in the options too, so a value set before the container exists is applied by `onAdd`.
    this.options.opacity = opacity;
    if (this._container) this._container.style.opacity = String(opacity);
    return this;
  }

  _initLayout(): void {
    const container = DomUtil.create('div', 'tessera-tooltip');
    DomUtil.addClass(container, this.options.className);
    container.setAttribute('role', 'tooltip');
    container.id = `tessera-tooltip-${stamp(this)}`;
    this._container = container;
    // The text goes straight into the container, with no wrapper between them.
    this._contentNode = container;
  }

  _updateLayout(): void {
    this._containerWidth = this._container?.offsetWidth ?? 0;
  }

  _updatePosition(): void {
    if (!this._latlng) return;
    const map = requireMap(this, '_updatePosition');
    this._setPosition(map.latLngToLayerPoint(map._toNearestCopy(this._latlng)));
  }

  _setPosition(point: PointTSR): void {
    const container = this._container;
    if (!container) return;
    const map = requireMap(this, '_setPosition');
    const { offsetWidth: width, offsetHeight: height } = container;
    const shift = toPoint(this.options.offset).add(this.getSourceAnchor());
    let { direction } = this.options;
    let tied: PointForm;
    if (direction === 'auto') {
      // On a map 400 wide, x = 100 is left of 200, so the tooltip goes to the right.
      const isLeftOfMiddle = map.layerPointToContainerPoint(point).x < map.getSize().x / 2;
      direction = isLeftOfMiddle ? 'right' : 'left';
      // On the left, the shift is taken back and applied the other way round.
      tied = isLeftOfMiddle ? [0, height / 2] : [width + 2 * shift.x, height / 2];
    } else {
      // The point of the box, from its top left corner, that is laid on the position. For "top" a
      // box of 40 × 20 gives [20, 20], its bottom middle, so it stands above. Unlike with "auto",
      // the shift is not mirrored for "left".
      tied = {
        top: [width / 2, height],
        bottom: [width / 2, 0],
        center: [width / 2, height / 2],
        right: [0, height / 2],
        left: [width, height / 2],
      }[direction];
    }
    // All sides are cleared first, since "auto" may pick another one than last time.
    const sides = ['right', 'left', 'top', 'bottom', 'center'].map((side) => `tessera-tooltip-${side}`);
    container.classList.remove(...sides);
    container.classList.add(`tessera-tooltip-${direction}`);
    DomUtil.setPosition(container, point.subtract(tied).round().add(shift));
  }

  /** Tooltips leave the map where it is. */
  _adjustPan(): void {}

  private getSourceAnchor(): PointForm {
    const source = this._source as { _getTooltipAnchor?(): PointForm } | null | undefined;
    // A sticky tooltip ignores the source's anchor; a source without one counts as [0, 0].
    return (!this.options.sticky && source?._getTooltipAnchor?.()) || [0, 0];
  }
}
