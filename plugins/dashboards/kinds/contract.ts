import { log } from '@kovraCore';
import type { Component } from 'svelte';
import type * as v from 'valibot';
import type {
  DashboardItemContent,
  DashboardItemRecord,
  DashboardItemType,
} from '../../shared/dashboards/dashboard-client/index';

type AnyFields = Record<string, unknown>;

/** What an item holds beyond the fields that all items have. */
export type Payload<Fields = AnyFields> = Fields & { type: DashboardItemType };

/** An item that is not on a dashboard yet. */
export type Draft<Fields = AnyFields> = Payload<Fields> & { title: string; description: string };

export type Item<Fields = AnyFields> = DashboardItemRecord & Fields;

export interface CreationFormProps<Fields = AnyFields> {
  draft: Draft<Fields>;
  /** A save is under way. */
  disabled: boolean;
  /** The form sets it to false to forbid saving. */
  allowSave: boolean;
}

export interface RowProps<Fields = AnyFields> {
  item: Item<Fields>;
  canEdit: boolean;
}

export interface EditFieldsProps<Fields = AnyFields> {
  /** With what the user has changed in the form so far. */
  item: Item<Fields>;
  /** Takes the fields that the user has changed. */
  onPayloadChange: (fields: Partial<Fields>) => void;
}

/** All that the screens know of a kind of item. Checks yield the message for the user, or null where all is well. */
export interface DashboardItemKind<Fields = AnyFields> {
  type: DashboardItemType;
  /** Items come from other members: one whose fields don't fit never reaches the row. */
  shape: v.GenericSchema<unknown, Fields>;
  /** Offers the kind under "Add new item". */
  blueprintCard: Component;
  creationForm: Component<CreationFormProps<Fields>>;
  row: Component<RowProps<Fields>>;
  editFormFields?: Component<EditFieldsProps<Fields>>;
  defaultPayload?: () => Fields;
  /** An objection keeps a new item from being added; for an existing one it is only shown. */
  validateDraft?: (draft: Draft<Fields>, mode: 'create' | 'edit') => string | null;
  /** Runs just before a change is saved, and can refuse it. */
  validatePayload?: (payload: Fields) => Promise<string | null>;
  /** What is sent, where that is not the draft. It may throw to refuse. */
  buildCreateInput?: (draft: Draft<Fields>) => DashboardItemContent;
  afterCreate?: () => void;
  defaultTitle: (payload: Fields) => string;
  /** A character of the icon font. */
  icon: (item: Fields) => string;
}

/** Checks a kind's parts against each other, and then lets it stand in one list with the others. */
export const defineKind = <Fields>(kind: DashboardItemKind<Fields>): DashboardItemKind =>
  kind as unknown as DashboardItemKind;

export const logItemEvent = (deed: string, type: DashboardItemType): void =>
  log.logEvent('dashboard-item', `${deed}/${type}`);
