declare const unit: unique symbol;

/**
 * A zoom of the facade: at zoom z the world is 256 · 2^z pixels wide.
 * A plain number fits; a zoom that was read in engine units does not.
 */
export type FacadeZoom = number & { readonly [unit]?: 'facade' };

/** A zoom of the map engine, one less than the facade's for the same view. */
export type EngineZoom = number & { readonly [unit]?: 'engine' };

/** An absent zoom stays absent, so that optional limits can be passed through. */
export function zoomToEngine(zoom: FacadeZoom): EngineZoom;
export function zoomToEngine<T extends null | undefined>(zoom: FacadeZoom | T): EngineZoom | T;
export function zoomToEngine(zoom: FacadeZoom | null | undefined): EngineZoom | null | undefined {
  return zoom == null ? zoom : zoom - 1;
}

export function zoomToFacade(zoom: EngineZoom): FacadeZoom {
  return zoom + 1;
}
