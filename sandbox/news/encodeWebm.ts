/** An element of the container: its id in hexadecimal, a size of eight bytes, its content. */
function element(id: string, ...content: Buffer[]): Buffer {
  const body = Buffer.concat(content);
  // The leading 1 announces a size of eight bytes and seven of them carry the number. The length
  // goes into the last four, so a body of 5 bytes gives 01 00 00 00 00 00 00 05.
  const size = Buffer.from([1, 0, 0, 0, 0, 0, 0, 0]);
  size.writeUInt32BE(body.length, 4);
  return Buffer.concat([Buffer.from(id, 'hex'), size, body]);
}

/**
 * Takes whole numbers from 0 that fit into four bytes: 1e6 becomes 000f4240.
 */
const whole = (id: string, value: number) =>
  element(id, Buffer.from(value.toString(16).padStart(8, '0'), 'hex'));
const text = (id: string, value: string) => element(id, Buffer.from(value));

// prettier-ignore
const ids = {
  header: '1a45dfa3', docType: '4282', segment: '18538067', info: '1549a966', timeScale: '2ad7b1', duration: '4489',
  tracks: '1654ae6b', track: 'ae', trackNumber: 'd7', trackUid: '73c5', trackType: '83', codec: '86', frameDuration: '23e383',
  video: 'e0', width: 'b0', height: 'ba', cluster: '1f43b675', clusterTime: 'e7', block: 'a3',
};

/** A lossy WebP picture is a key frame of VP8 in a wrapper. */
function unwrapFrame(webp: Buffer): Buffer {
  // Chunks follow the 12 bytes of the RIFF header, each with a name of four letters and a
  // little-endian size.
  for (let at = 12; at < webp.length;) {
    const size = webp.readUInt32LE(at + 4);
    if (webp.toString('latin1', at, at + 4) === 'VP8 ') return webp.subarray(at + 8, at + 8 + size);
    // Chunks are padded to even lengths: one of 5 bytes moves on by 14.
    at += 8 + size + (size % 2);
  }
  throw new Error('encodeWebm: expected lossy WebP pictures');
}

/** Joins lossy WebP pictures of one size into a video. */
export function encodeWebm(pictures: Buffer[], frameMs: number): Buffer {
  const frames = pictures.map(unwrapFrame);
  // Width and height lie in the low 14 bits; the two above them are for scaling. Only the first
  // frame is read, so there must be one, and the others must share its size.
  const readSide = (at: number) => frames[0]!.readUInt16LE(at) & 0x3fff;
  const duration = Buffer.alloc(8);
  // Counted in units of the time scale, which at 1e6 nanoseconds is one millisecond.
  duration.writeDoubleBE(frames.length * frameMs);
  // Track 1 as a number of one byte, two bytes of time relative to the cluster, and the key frame
  // flag.
  const keyFrameOfFirstTrack = Buffer.from([0x81, 0, 0, 0x80]);
  const track = element(
    ids.track,
    ...[ids.trackNumber, ids.trackUid, ids.trackType].map((id) => whole(id, 1)),
    text(ids.codec, 'V_VP8'),
    whole(ids.frameDuration, frameMs * 1e6),
    element(ids.video, whole(ids.width, readSide(6)), whole(ids.height, readSide(8))),
  );
  // A cluster for each frame holds the full time, so the relative time in the block can stay 0.
  const clusters = frames.map((frame, i) =>
    element(
      ids.cluster,
      whole(ids.clusterTime, i * frameMs),
      element(ids.block, keyFrameOfFirstTrack, frame),
    ),
  );
  return Buffer.concat([
    element(ids.header, text(ids.docType, 'webm')),
    element(
      ids.segment,
      element(ids.info, whole(ids.timeScale, 1e6), element(ids.duration, duration)),
      element(ids.tracks, track),
      ...clusters,
    ),
  ]);
}
