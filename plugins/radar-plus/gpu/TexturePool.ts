/*
 * Lends out textures by exact format and takes them back, which saves allocating anew. The owner
 * returns a texture once and then stops using it, as the pool may destroy it or lend it again.
 */
import type { GpuContext } from '@tessera';
import { Texture, type TextureFormat } from './Texture';

/**
 * Limits only the idle textures, not those in use.
 */
const mostBytes = 50 * 1024 * 1024;

/** Keeps the textures of tiles that have gone for those that come. */
export class TexturePool {
  private idle: Texture[] = [];
  private idleBytes = 0;

  constructor(private readonly gl: GpuContext) {}

  getTexture(format: TextureFormat): Texture {
    const index = this.idle.findLastIndex((texture) => texture.hasFormat(format));
    if (index < 0) return new Texture(this.gl).resize(format);
    const [texture] = this.idle.splice(index, 1);
    this.idleBytes -= texture!.bytes;
    return texture!;
  }

  returnTexture(texture: Texture): void {
    if (this.idleBytes + texture.bytes > mostBytes) return texture.destroy();
    this.idle.push(texture);
    this.idleBytes += texture.bytes;
  }

  clear(): void {
    // Textures still lent out are untouched; their holders must destroy or return them.
    for (const texture of this.idle) texture.destroy();
    this.idle = [];
    this.idleBytes = 0;
  }
}
