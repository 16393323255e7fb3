/** `R` keeps the red byte of each pixel, `RG` red and green. */
export type ChannelType = 'R' | 'RG';

export function extractChannels(pixels: Uint8Array, channels: number): Uint8Array<ArrayBuffer> {
  const data = new Uint8Array((pixels.length / 4) * channels);
  for (let from = 0, to = 0; from < pixels.length; from += 4) {
    for (let channel = 0; channel < channels; channel++) data[to++] = pixels[from + channel]!;
  }
  return data;
}

/** A square picture whose side is a power of two, and its smaller copies down to one pixel. */
export function createMipChain(
  data: Uint8Array<ArrayBuffer>,
  size: number,
  channels: number,
): Uint8Array<ArrayBuffer>[] {
  if (size <= 1) return [data];
  const half = size >> 1;
  const row = size * channels;
  const smaller = new Uint8Array(half * half * channels).map((_, index) => {
    const pixel = Math.floor(index / channels);
    const at = 2 * (Math.floor(pixel / half) * row + (pixel % half) * channels) + (index % channels);
    return (data[at]! + data[at + channels]! + data[at + row]! + data[at + row + channels]!) / 4;
  });
  return [data, ...createMipChain(smaller, half, channels)];
}
