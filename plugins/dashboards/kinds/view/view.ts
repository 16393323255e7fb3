import {
  broadcast,
  chooseWeather,
  format,
  map,
  overlays,
  products,
  rootScope,
  store,
  trans,
  type OverlayIdent,
  type TextKey,
} from '@kovraCore';
import * as v from 'valibot';
import { preferFittingTitle } from '../../state/itemTexts';
import { placeFields, textOrEmpty } from '../fieldShapes';

export const viewShape = v.object({
  overlay: v.string(),
  model: v.string(),
  pois: v.fallback(v.string(), 'empty'),
  icon: textOrEmpty,
  boundaries: v.object({ ...placeFields, zoom: v.pipe(v.number(), v.minValue(0), v.maxValue(24)) }),
});

/** A state of the map. Its idents may be those of a newer version of the app. */
export type View = v.InferOutput<typeof viewShape>;

const soilOverlays = [
  'drought40',
  'drought100',
  'moistureAnom40',
  'moistureAnom100',
  'soilMoisture40',
  'soilMoisture100',
];
/** Their name in the menu is that of a group. */
const groupedOverlays = ['fwi', 'dfm10h', 'efiRain', 'efiTemp', 'efiWind', ...soilOverlays];
const flightSpeed = 1.4;

const findKey = <Table extends object>(table: Table, key: string) =>
  Object.hasOwn(table, key) ? (key as keyof Table) : undefined;

export const findOverlay = ({ overlay }: View): OverlayIdent | undefined =>
  rootScope.overlays.find((ident) => ident === overlay);

export function describeOverlay(view: View): string {
  const ident = findOverlay(view);
  if (!ident) return view.overlay;
  const overlay = overlays[ident];
  const short = soilOverlays.includes(ident) ? overlay.shortname : undefined;
  const full = groupedOverlays.includes(ident) ? overlay.getName() : undefined;
  return (short ? [full, short] : [overlay.getMenuName(), full]).filter(Boolean).join(' · ');
}

export function describeModel({ model }: View): string | undefined {
  const ident = findKey(products, model);
  return ident && products[ident].modelName;
}

export function describePois({ pois }: View): { title: string; icon: string } | undefined {
  const ident = findKey(rootScope.pois, pois);
  if (!ident || ident === 'empty') return undefined;
  return { title: trans.t[rootScope.pois[ident].title as TextKey], icon: rootScope.pois[ident].icon };
}

export const describePosition = ({ boundaries: { lat, lon, zoom } }: View): string =>
  `${format.DD2DMS(lat, lon)} · ${trans.t.DASHBOARDS_VIEW_ZOOM}\u00a0${Math.round(zoom)}`;

export function viewDefaultTitle(view: View): string {
  const ident = findOverlay(view);
  const name = ident ? overlays[ident].getMenuName(true) : view.overlay;
  const model = describeModel(view);
  return model ? preferFittingTitle(`${name} (${model})`, name) : name;
}

export function captureView(): Omit<View, 'icon'> {
  const { lat, lng } = map.map.getCenter().wrap();
  return {
    overlay: store.get('overlay'),
    model: store.get('product'),
    pois: store.get('pois'),
    boundaries: { lat, lon: lng, zoom: map.map.getZoom() },
  };
}

/** Yields whether the map shows the weather of the view in the end: a newer choice overtakes it. */
export async function applyView(view: View): Promise<boolean> {
  const pois = findKey(rootScope.pois, view.pois);
  broadcast.emit('globeClose');
  // As with those of a link, what the user starts with stays.
  if (pois) store.set('pois', pois, { doNotStore: true });
  const { lat, lon, zoom } = view.boundaries;
  // Not once a slow model has come: the user may be elsewhere by then.
  map.map.engineMap.flyTo({ center: [lon, lat], zoom: zoom - 1, speed: flightSpeed });
  return chooseWeather({ overlay: findOverlay(view), product: findKey(products, view.model) });
}
