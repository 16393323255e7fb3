import { trans, type OverlayIdent } from '@kovraCore';

/** A sentence on what the layer shows, where there is one. */
export function overlayDescription(ident: OverlayIdent): string | undefined {
  return (trans.t as Record<string, string | undefined>)[`MM_DESC_${ident.toUpperCase()}`];
}
