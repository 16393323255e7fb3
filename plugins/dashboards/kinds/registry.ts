import * as v from 'valibot';
import type { DashboardItemRecord } from '../../shared/dashboards/dashboard-client/index';
import { alertKind } from './alert/alertKind';
import type { DashboardItemKind, Item } from './contract';
import { dynamicUploadKind } from './dynamic-upload/dynamicUploadKind';
import { favKind } from './fav/favKind';
import { paletteKind } from './palette/paletteKind';
import { pluginKind } from './plugin/pluginKind';
import { uploadKind } from './upload/uploadKind';
import { viewKind } from './view/viewKind';

/** By type, in the order in which they are offered. */
export const dashboardItemKinds: ReadonlyMap<string, DashboardItemKind> = new Map(
  [viewKind, alertKind, favKind, paletteKind, pluginKind, uploadKind, dynamicUploadKind].map((kind) => [
    kind.type,
    kind,
  ]),
);

export const kindOfItem = ({ type }: { type: string }): DashboardItemKind | undefined =>
  dashboardItemKinds.get(type);

/** Undefined for an item of an unknown kind, or with fields that its kind can't work with. */
export function readItem(item: DashboardItemRecord): { kind: DashboardItemKind; item: Item } | undefined {
  const kind = kindOfItem(item);
  const fields = kind && v.safeParse(kind.shape, item);
  return kind && fields?.success ? { kind, item: { ...item, ...fields.output } } : undefined;
}
