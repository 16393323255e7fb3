/*
 * Ties the upload item to its shape, its components and the step from draft to request. The draft
 * holds the describing fields, while the file's content waits in the shared pendingUpload:
 * validateDraft checks that it is there, buildCreateInput reads it and afterCreate lets go of it,
 * so they have to run in that order.
 */
import { trans, user } from '@kovraCore';
import type { DashboardItemContent } from '../../../shared/dashboards/dashboard-client/index';
import { glyphs } from '../../../shared/ui/glyph/index';
import { removeUserFile } from '../../../shared/routes/user-files/index';
import { defineKind, type Draft } from '../contract';
import { pendingUpload, uploadShape, type Upload } from './upload.svelte';
import UploadBlueprintCard from './UploadBlueprintCard.svelte';
import UploadCreationForm from './UploadCreationForm.svelte';
import UploadItemRow from './UploadItemRow.svelte';

/**
 * Takes contentUrl out, so the empty one of the default payload isn't sent.
 */
function buildCreateInput({ contentUrl: _contentUrl, ...draft }: Draft<Upload>): DashboardItemContent {
  if (!pendingUpload.file) throw new Error('Upload item submitted without file content');
  return {
    ...draft,
    content: pendingUpload.file.content,
    avatar: user.getAvatar(),
    username: user.getUsername(),
  };
}

export const uploadKind = defineKind<Upload>({
  type: 'upload',
  shape: uploadShape,
  blueprintCard: UploadBlueprintCard,
  creationForm: UploadCreationForm,
  row: UploadItemRow,
  defaultPayload: () => ({
    uploadType: '',
    fileName: '',
    name: '',
    size: 0,
    showSpeed: false,
    contentUrl: '',
  }),
  // Outside create mode a draft passes without a pending file.
  validateDraft: (_draft, mode) =>
    mode === 'create' && !pendingUpload.file ? trans.t.DASHBOARDS_UPLOAD_SELECT_FILE : null,
  buildCreateInput,
  afterCreate() {
    removeUserFile();
    pendingUpload.file = undefined;
  },
  defaultTitle: ({ fileName }) => fileName || trans.t.DASHBOARDS_UPLOAD,
  icon: () => glyphs.upload,
});
