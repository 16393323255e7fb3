/*
 * Joins the shape, checks and components of dynamic uploads into one entry for the list of kinds.
 * A new draft starts from `defaultPayload`, and `validateDynamicUpload` objects until it has an
 * address and an interval of whole minutes.
 */
import { trans } from '@kovraCore';
import { glyphs } from '../../../shared/ui/glyph/index';
import { defineKind } from '../contract';
import {
  defaultIntervalSeconds,
  describeSource,
  dynamicUploadShape,
  validateDynamicUpload,
  type DynamicUpload,
} from './dynamicUpload';
import DynamicUploadBlueprintCard from './DynamicUploadBlueprintCard.svelte';
import DynamicUploadCreationForm from './DynamicUploadCreationForm.svelte';
import DynamicUploadEditFields from './DynamicUploadEditFields.svelte';
import DynamicUploadItemRow from './DynamicUploadItemRow.svelte';

export const dynamicUploadKind = defineKind<DynamicUpload>({
  type: 'dynamic_upload',
  shape: dynamicUploadShape,
  blueprintCard: DynamicUploadBlueprintCard,
  creationForm: DynamicUploadCreationForm,
  row: DynamicUploadItemRow,
  editFormFields: DynamicUploadEditFields,
  // Built anew on each call, so two drafts don't share one object.
  defaultPayload: () => ({
    url: '',
    contentUrl: '',
    uploadType: '',
    lastFetchedAt: '',
    minUpdateInterval: defaultIntervalSeconds,
  }),
  validateDraft: validateDynamicUpload,
  // The host of the address, such as "a.example"; text that is no web address gets the general
  // name.
  defaultTitle: ({ url }) => describeSource(url)?.host ?? trans.t.DASHBOARDS_DYNAMIC_UPLOAD,
  icon: () => glyphs.reload,
});
