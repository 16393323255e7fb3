/*
 * Handles the pictures and videos attached to an issue report. A chosen file becomes an item with
 * an object URL, images being compressed first, and the item keeps that URL until it is released.
 * Items from the host carry a path instead, and `getItemAddress` hides the difference from those
 * who display or read them.
 */
import { utils } from '@kovraCore';

/** A file chosen in the page has `blob` and `blobUrl`, one chosen in the host `compressedPath`. */
export interface IssueMediaItem {
  id: string;
  kind: 'image' | 'video' | 'unknown';
  filename?: string;
  mimeType?: string;
  blob?: Blob;
  blobUrl?: string;
  compressedPath?: string;
}

export const mostItems = 5;
/**
 * 20,971,520 bytes; a video of exactly this size is still accepted. Images have no such limit,
 * however large.
 */
const largestVideoBytes = 20 * 1024 * 1024;

const getKind = ({ type }: File): IssueMediaItem['kind'] =>
  type.startsWith('image/') ? 'image' : type.startsWith('video/') ? 'video' : 'unknown';

export const isTooLarge = (file: File): boolean => getKind(file) === 'video' && file.size > largestVideoBytes;

/**
 * The library is loaded on first use and inside the `try`, so the original image is also used when
 * the library itself can't be loaded.
 */
async function compress(image: File): Promise<Blob> {
  try {
    const { default: compressImage } = await import('browser-image-compression');
    return await compressImage(image, { maxSizeMB: 1, maxWidthOrHeight: 1920, useWebWorker: false });
  } catch (error) {
    console.warn('Image compression failed, using original file:', error);
    return image;
  }
}

/** The caller gives the item back with `releaseItem`. */
export async function createItem(file: File): Promise<IssueMediaItem> {
  const kind = getKind(file);
  const blob = kind === 'image' ? await compress(file) : file;
  const blobUrl = URL.createObjectURL(blob);
  return { id: utils.generateUuidV4(), kind, filename: file.name, mimeType: blob.type, blob, blobUrl };
}

/**
 * Frees the blob's address, which can't be loaded afterwards. An item from the host has none, and
 * nothing happens.
 */
export function releaseItem({ blobUrl }: IssueMediaItem): void {
  if (blobUrl) URL.revokeObjectURL(blobUrl);
}

/** Where the page can load the item's content. */
export function getItemAddress({ blobUrl, compressedPath }: IssueMediaItem): string | undefined {
  // In the Capacitor host a file path must be converted before the web view can load it. Without
  // the bridge the path is returned unchanged.
  const bridge = (globalThis as { Capacitor?: { convertFileSrc?: (path: string) => string } }).Capacitor;
  return blobUrl ?? (compressedPath && (bridge?.convertFileSrc?.(compressedPath) ?? compressedPath));
}
