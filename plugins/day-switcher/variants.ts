import { overlays, type OverlayIdent, type ProductIdent } from '@kovraCore';

interface VariantGroup {
  name: string;
  overlays: OverlayIdent[];
}

/** The overlays between which a product's control switches. */
export function getVariantGroups(product: ProductIdent): VariantGroup[] {
  if (product === 'efi') return [{ name: '', overlays: ['efiTemp', 'efiWind', 'efiRain'] }];
  if (product !== 'drought') return [];
  return [
    {
      name: overlays.drought40.shortname ?? '',
      overlays: ['drought40', 'moistureAnom40', 'soilMoisture40'],
    },
    {
      name: overlays.drought100.shortname ?? '',
      overlays: ['drought100', 'moistureAnom100', 'soilMoisture100'],
    },
  ];
}

const getKind = (overlay: OverlayIdent) => /^[a-z]+/i.exec(overlay)![0];

/** The same kind of map for another group, such as another depth of the soil. */
export const findSameKind = (group: VariantGroup, overlay: OverlayIdent): OverlayIdent | undefined =>
  group.overlays.find((ident) => getKind(ident) === getKind(overlay));
