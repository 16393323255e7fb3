/*
 * Looks up WebGL extensions and keeps the objects found for each context, held weakly so that a
 * dropped context can be collected.
 */
import { type Gl } from './Gl';

let extensions = new WeakMap<Gl, Map<string, unknown>>();

/** The extension objects of each context, asked for once. */
export class GlExtension {
  static getExtension<T = unknown>(gl: Gl, name: string): T | null {
    const known = extensions.get(gl)?.get(name);
    if (known) return known as T;
    // Failures are not remembered: asking again for an unsupported extension looks it up and logs
    // it again.
    return GlExtension.setExtension(gl, name) ? (extensions.get(gl)!.get(name) as T) : null;
  }

  static setExtension(gl: Gl, name: string): boolean {
    if (gl.getSupportedExtensions()?.includes(name)) {
      const extension: unknown = gl.getExtension(name);
      if (extension) {
        const ofContext = extensions.get(gl) ?? new Map<string, unknown>();
        extensions.set(gl, ofContext.set(name, extension));
        return true;
      }
      console.error(`[GlExtension] could not retrieve ${name} extension context`);
    }
    console.error(`[GlExtension] Extension ${name} does not exist or is not supported by the device`);
    return false;
  }

  static unloadExtensions(): void {
    // A WeakMap cannot be emptied, so a new one takes its place.
    extensions = new WeakMap();
  }
}
