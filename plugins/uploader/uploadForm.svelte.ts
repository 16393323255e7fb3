import {
  broadcast,
  createOnce,
  EventManager,
  http,
  plugins,
  pluginsCtrl,
  reverseName,
  rootScope,
  store,
  trans,
  user,
  type LatLon,
} from '@kovraCore';
import * as v from 'valibot';
import { readUserFile, type UserFileRecord } from '../shared/ui/read-user-file/index';
import {
  displayReadFile,
  forgetFile,
  isKeptByOther,
  isUserFileShown,
  keepFile,
  lookAtUserFile,
  noteAboutFile,
  readKeptFile,
  removeUserFile,
} from '../shared/routes/user-files/index';
import { NewestRun } from '../shared/state/latest-load/index';
import { pageShape } from './uploadLists';

const largestFileBytes = 50_000_000;
const path = '/imaker/uploads';
const cloudLimitBytes = 5 * 1024 * 1024;

/** Yields the id; `form` is that of `createOnce`. */
async function storeFile(data: UserFileRecord & { name: string }, form: object): Promise<string> {
  const send = async () => (await http.post(path, { data, shape: v.object({ id: v.string() }) })).data;
  const stored = await createOnce({
    // Without the text of the file.
    wish: { ...data, content: undefined },
    form,
    send,
    async listAlike({ name, fileName }) {
      const own = await http.get(path, { cache: false, shape: pageShape });
      return own.data.uploads
        .filter((file) => file.name === name && file.fileName === fileName)
        .map(({ id, createdAt }) => ({ id, createdAt: new Date(createdAt ?? 0) }));
    },
    /** The service changes none: one that everybody may see has to go when it is to be private. */
    async change({ id }) {
      await http.del(path, { qs: { id: encodeURIComponent(id) } });
      return send();
    },
  });
  return stored.id;
}

/**
 * The file of the device that the user has opened and may save. It is theirs until they remove it: it outlives the manager
 * and the app's run, and is back on the map once what has taken it off has left.
 */
class UploadForm {
  file = $state.raw<UserFileRecord>();
  /** Where the user has saved it. */
  uploadId = $state<string>();
  description = $state('');
  makePrivate = $state(false);
  showSpeed = $state(false);
  uploading = $state(false);
  /** While a file is on its way to the map. */
  isReading = $state(false);
  /** Whether saving was tried without a description. */
  lacksDescription = $state(false);
  error = $state('');
  /** Whoever is at the description's field writes their own. */
  isDescribing = false;
  /** Each file, and each clearing, begins a new one. */
  private readonly visits = new NewestRun();
  /** While there is a file. */
  private readonly events = new EventManager();
  private lastDisplayed?: UserFileRecord;
  private suggestion = '';

  get isTooLargeToSave(): boolean {
    return (this.file?.size ?? 0) >= cloudLimitBytes;
  }

  async take(chosen: File): Promise<void> {
    const signal = this.visits.start();
    this.isReading = true;
    this.isDescribing = false;
    const read = await readUserFile(chosen, largestFileBytes).catch(String);
    if (signal.aborted) return;
    if (typeof read === 'string') return this.refuse(read);
    let centre: LatLon | undefined;
    try {
      centre = await this.putOnMap(read);
    } catch {
      if (!signal.aborted) this.refuse(trans.t.UPLOAD_FILE_UNPROCESSABLE);
      return;
    }
    if (signal.aborted) return;
    // It told of the file before: the user has saved it so, or the place was suggested.
    if (this.uploadId || this.description === this.suggestion) this.description = '';
    this.hold(read);
    this.error = '';
    if (centre) await this.suggestDescription(centre, read);
  }

  private hold(file: UserFileRecord, uploadId?: string): void {
    this.file = file;
    this.uploadId = uploadId;
    this.events.removeListeners();
    this.events.addBroadcastListener('pluginClosed', (ident) => {
      if (ident === 'upload' || ident === 'dashboards') this.comeBack();
    });
    this.events.addStoreListener('user', () => {
      // A session may end by itself, and somebody else sign in on the same page. What nobody's was is theirs.
      if (isKeptByOther()) this.clear();
      else noteAboutFile({});
    });
  }

  /** Puts the opened file on the map. It stays opened where that fails, which may be only for now. */
  async display(keepView = false): Promise<void> {
    const { signal } = this.visits;
    try {
      if (this.file) await this.putOnMap(this.file, keepView);
    } catch {
      if (!signal.aborted) this.error = trans.t.UPLOAD_FILE_UNPROCESSABLE;
    }
  }

  /** In place of whatever the viewer shows; yields the map's centre. */
  private async putOnMap(file: UserFileRecord, keepView = false): Promise<LatLon | undefined> {
    const { signal } = this.visits;
    const { showSpeed, description, makePrivate } = this;
    const uploadId = file === this.file ? this.uploadId : undefined;
    broadcast.emit('rqstClose', 'upload');
    this.isReading = true;
    this.lastDisplayed = file;
    try {
      const centre = await displayReadFile(file, showSpeed, keepView);
      if (!signal.aborted && this.lastDisplayed === file)
        keepFile(file, { showSpeed, description, makePrivate, uploadId });
      return centre;
    } finally {
      if (!signal.aborted) this.isReading = false;
    }
  }

  /** For the manager when it opens: the file may have left the map, or the map the file. */
  displayAgain(): void {
    if (plugins.upload.isOpenOrOpening) return;
    if (!isUserFileShown()) void this.display();
    // The manager covers a phone's map, which stays as it is beneath.
    else if (this.file && !rootScope.isMobile) lookAtUserFile(false);
  }

  /** After another file, which has taken its place on the map. */
  private comeBack(): void {
    if (plugins.upload.isOpenOrOpening || isUserFileShown()) return;
    void this.display(!plugins.uploader.isOpen);
  }

  /** Brings back what was there before a new start, unless the user has opened something else by now. */
  async restore(): Promise<void> {
    const signal = this.visits.start();
    const kept = await readKeptFile();
    if (!kept || signal.aborted) return;
    const { uploadId, showSpeed, description, makePrivate } = kept.about;
    Object.assign(this, { showSpeed, description, makePrivate });
    // Another file gets a description of its own.
    this.suggestion = description;
    this.hold(kept.file, uploadId);
    if (!isUserFileShown() && !plugins.upload.isOpenOrOpening) await this.display(true);
  }

  /** A file that can't be shown costs nothing of the one that is opened already. */
  private refuse(error: string): void {
    if (!this.file) {
      this.leaveMap();
      return this.reset(error);
    }
    this.isReading = false;
    this.error = error;
    this.visits.start();
    this.lastDisplayed = this.file;
    this.comeBack();
  }

  private leaveMap(): void {
    if (this.lastDisplayed && isUserFileShown(this.lastDisplayed)) removeUserFile();
  }

  clear(): void {
    this.leaveMap();
    forgetFile();
    this.reset();
  }

  private reset(error = ''): void {
    this.visits.start();
    this.events.removeListeners();
    this.isReading = false;
    this.file = this.uploadId = this.lastDisplayed = undefined;
    this.description = '';
    this.makePrivate = this.showSpeed = this.lacksDescription = this.uploading = false;
    this.error = error;
  }

  /**
   * Yields the id of the stored file, none after a failure, which leaves everything as it was typed, and whether the user
   * has gone on from the file meanwhile; nothing at all when there is something to do first.
   */
  async submit(): Promise<{ id: string | undefined; wasLeft: boolean } | undefined> {
    const { file } = this;
    const { signal } = this.visits;
    const name = this.description.trim();
    this.lacksDescription = !name;
    if (!file || !name || this.isTooLargeToSave || this.uploadId) return undefined;
    const account = store.get('user');
    if (!account) {
      user.login({ action: 'uploader', params: { id: null } });
      return undefined;
    }

    const author = { avatar: user.getAvatar(), username: account.username };
    const data = {
      ...file,
      ...author,
      name,
      openData: !this.makePrivate,
      showSpeed: file.type === 'gpx' && this.showSpeed,
    };
    this.uploading = true;
    this.error = '';
    const hasTouchedMap = pluginsCtrl.noteMapTouch();
    const id = await storeFile(data, file).catch(async (error: unknown) => {
      await user.noticeSessionEnd(error);
      return undefined;
    });
    // The form may hold another file by now.
    if (signal.aborted) return { id, wasLeft: true };
    const wasLeft = !plugins.uploader.isOpen || !isUserFileShown(file) || hasTouchedMap();
    this.uploading = false;
    if (!id) this.error = trans.t.UPLOAD_SAVE_FAILED;
    else if (!wasLeft) this.clear();
    else {
      this.uploadId = id;
      noteAboutFile({ uploadId: id });
    }
    return { id, wasLeft };
  }

  private async suggestDescription(centre: LatLon, file: UserFileRecord): Promise<void> {
    if (this.description) return;
    const place = await reverseName.get(centre).catch(() => undefined);
    if (!place?.nameValid || this.description || this.isDescribing || this.file !== file) return;
    this.description = this.suggestion = [place.country, place.region, place.name].filter(Boolean).join(', ');
  }
}

export const uploadForm = new UploadForm();
