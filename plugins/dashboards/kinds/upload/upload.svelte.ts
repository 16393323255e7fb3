import { broadcast, rootScope } from '@kovraCore';
import * as v from 'valibot';
import { lenient, webAddress } from '../../../shared/state/answer-shapes/index';
import { NewestRun } from '../../../shared/state/latest-load/index';
import type { UserFileRecord } from '../../../shared/ui/read-user-file/index';
import { closeDashboards } from '../../state/navigation';
import { textOrEmpty } from '../fieldShapes';

export const uploadShape = v.object({
  uploadType: v.string(),
  fileName: textOrEmpty,
  name: textOrEmpty,
  /** In bytes. */
  size: v.fallback(v.number(), 0),
  showSpeed: v.fallback(v.boolean(), false),
  /** URI-encoded; the service sets it. */
  contentUrl: v.string(),
  thumbnailUrl: lenient(webAddress),
});

export type Upload = v.InferOutput<typeof uploadShape>;

/** The file that waits to be added. Its text is too large to be a part of the draft. */
export const pendingUpload = $state<{ file?: UserFileRecord }>({});

/** The files on their way to the viewer, of which the one chosen last is shown. */
export const viewerRequests = new NewestRun();

export function openInViewer(file: object): void {
  viewerRequests.cancel();
  broadcast.emit('rqstOpen', 'upload', { ...file, source: 'dashboards' });
  if (rootScope.isMobileOrTablet) closeDashboards();
}
