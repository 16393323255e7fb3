/*
 * Turns an image file into bytes for a texture. The form of `type` picks the path: an object leads
 * to the weather tile decoder, a string to a copy of the channels it names, with smaller copies on
 * request. The result is wrapped as a task step together with the buffers to hand over.
 */
import { decodedTileDataSize, getImageData, rawDataToCanvasImageSource } from '@kovraPageFree';
import type { TaskStep } from '../worker-pool/index';
import {
  channelsOfKind,
  type DecodedTile,
  decodeWeatherTile,
  type TileDecoding,
  tileSize,
} from './decodeWeatherTile';
import { type ChannelType, createMipChain, extractChannels } from './extractChannels';

export interface DecodeRequest {
  file: Blob;
  type: ChannelType | TileDecoding;
  pregenMips?: boolean;
}

export interface DecodeResult extends Partial<Omit<DecodedTile, 'data'>> {
  /** From the full size down. */
  levels: Uint8Array<ArrayBuffer>[];
  sx: number;
  sy: number;
  channels: number;
}

async function decode({ file, type, pregenMips }: DecodeRequest): Promise<DecodeResult | undefined> {
  const image = (await rawDataToCanvasImageSource(file)) as ImageBitmap;
  const { width, height } = image;
  // The size is read beforehand because a closed bitmap reports 0 by 0; `finally` closes it even
  // when reading fails.
  const pixels = await getImageData(image).finally(() => image.close());
  if (typeof type === 'object') {
    // A server sends a single pixel where it has nothing.
    if (width < decodedTileDataSize) return undefined;
    const { data, ...rest } = decodeWeatherTile(pixels, width, type);
    return { ...rest, levels: [data], sx: tileSize, sy: tileSize, channels: channelsOfKind[type.kind] };
  }
  // One letter is one channel: 'R' gives 1, 'RG' gives 2.
  const channels = type.length;
  const data = extractChannels(pixels, channels);
  return {
    levels: pregenMips ? createMipChain(data, width, channels) : [data],
    sx: width,
    sy: height,
    channels,
  };
}

/** Runs in a worker, or in the page where workers can't read pictures. */
export async function decodePicture(request: DecodeRequest): Promise<TaskStep<DecodeResult | undefined>> {
  const result = await decode(request);
  const arrays = result ? [...result.levels, result.pickerData?.grid, result.vecData] : [];
  // Transferred buffers are moved, not copied, and arrays that are absent drop out of the list.
  return { result, transfer: arrays.flatMap((array) => array?.buffer ?? []) };
}
