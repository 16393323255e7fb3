/*
 * Draws with the GPU objects on small real canvases and reads the pixels back, once for each WebGL
 * generation. `contextKind` is module state that the size and format helpers read, so the tests
 * set it to match their context and put it back afterwards. The last two tests stand outside that
 * loop because they choose their generation themselves.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { contextKind } from './contextKind';
import {
  checkTextureDimensions,
  type Gl,
  GlError,
  GlExtension,
  GlMesh,
  GlProgram,
  GlRenderer,
  GlslDataType,
  GlTexture,
  MeshFactory,
  sizeOf,
} from './glUtils';

/**
 * Maps the unit square to clip space from −1 to 1, so the quad covers the whole canvas.
 */
const quadVertex = 'attribute vec2 a_pos; void main() { gl_Position = vec4(a_pos * 2.0 - 1.0, 0.0, 1.0); }';
/**
 * Gives the bytes and size in the form that `updateContent` takes for raw data.
 */
const onePixel = (...color: number[]) =>
  [new Uint8Array(color), { x: 1, y: 1 }] as [Uint8Array, { x: 1; y: 1 }];

function readPixel(gl: Gl, x = 0, y = 0): number[] {
  const pixel = new Uint8Array(4);
  gl.readPixels(x, y, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  return [...pixel];
}

function createContext(kind: 'webgl' | 'webgl2', size = 4): Gl {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = size;
  // Keeps the drawing readable even if the browser presents the canvas before the read.
  return canvas.getContext(kind, { preserveDrawingBuffer: true }) as Gl;
}

describe.each(['webgl', 'webgl2'] as const)('GPU objects on %s', (kind) => {
  // Creating a context does not set this, and without it the format helpers would treat WebGL 2 as
  // WebGL 1.
  beforeAll(() => void (contextKind.isWebGl2 = kind === 'webgl2'));
  afterAll(() => void (contextKind.isWebGl2 = false));

  test('a renderer gives each sampler a unit of its own and calls function values at each frame', () => {
    const gl = createContext(kind);
    const renderer = new GlRenderer('test');
    const fragment = `precision mediump float;
      uniform sampler2D u_tex_data; uniform sampler2D u_channel1; uniform sampler2D u_tex_lookup; uniform float u_red;
      void main() {
        gl_FragColor = vec4(u_red, texture2D(u_tex_data, vec2(0.5)).g, texture2D(u_channel1, vec2(0.5)).b, 1.0)
          + texture2D(u_tex_lookup, vec2(0.5)) * 0.5;
      }`;
    renderer.initFromSources(gl, quadVertex, fragment);
    const program = renderer.getAttachedShader()!;
    const quad = new GlMesh(gl, MeshFactory.quadMeshUniqueVtxUv);
    // Only `a_pos` is declared, so the 16 floats count as 8 vertices of two components, texture
    // coordinates included.
    quad.registerShaderGeometryLayout(gl, program, { a_pos: { components: 2 } });
    expect(quad.vertexCount).toBe(8);
    const mesh = new GlMesh(gl, MeshFactory.quadMeshUniqueVtx);
    // `a_unused` is not in the program and must not widen the vertex: 8 floats at two each make 4
    // vertices.
    mesh.registerShaderGeometryLayout(gl, program, { a_pos: { components: 2 }, a_unused: { components: 3 } });
    expect(mesh.vertexCount).toBe(4);
    renderer.addMesh(mesh);

    // Each texture feeds a different channel, so swapped units would show in the colour. The
    // lookup texture adds nothing but has to be sampled, or the compiler may drop its uniform.
    const textures = { u_tex_data: [0, 100, 0, 0], u_channel1: [0, 0, 200, 0], u_tex_lookup: [0, 0, 0, 0] };
    for (const [name, color] of Object.entries(textures)) {
      const texture = new GlTexture(gl);
      texture.updateContent(gl, onePixel(...color));
      expect(renderer.registerUniformRecord(gl, name, GlslDataType.Texture, texture)).toBe(true);
    }
    let red = 0.2;
    // A function is asked again at each frame; 0.2 of 255 gives the red of 51 expected below.
    renderer.registerUniformRecord(gl, 'u_red', GlslDataType.Float, () => red);
    // A name that the program lacks is refused with false, not with an error.
    expect(renderer.registerUniformRecord(gl, 'u_absent', GlslDataType.Float)).toBe(false);
    renderer.render(gl, gl.TRIANGLE_FAN);
    expect(readPixel(gl)).toEqual([51, 100, 200, 255]);
    const units = Object.keys(textures).map((name) => {
      const location = gl.getUniformLocation(program.program!, name)!;
      return gl.getUniform(program.program!, location) as number;
    });
    // Units follow the order of registration.
    expect(units).toEqual([0, 1, 2]);

    red = 0.4;
    // 0.4 of 255 is 102, which shows that the second frame took the new value.
    renderer.updateUniformValue('u_red', () => red);
    renderer.render(gl, gl.TRIANGLE_FAN);
    expect(readPixel(gl)[0]).toBe(102);
    expect(gl.getError()).toBe(gl.NO_ERROR);
    renderer.destroy(gl);
  });

  test('draws instances and keeps the offsets of attributes after one that the program lacks', () => {
    const gl = createContext(kind);
    // A column is half a clip unit wide, one pixel of the four: column 1 spans −0.5 to 0 and fills
    // pixel 1, column 3 fills pixel 3.
    const program = GlProgram.constructWithSources(
      gl,
      `attribute vec2 a_pos; attribute float a_column; attribute vec3 a_color; varying vec3 v_color;
       void main() { v_color = a_color; gl_Position = vec4((a_pos.x + a_column) / 2.0 - 1.0, a_pos.y * 2.0 - 1.0, 0.0, 1.0); }`,
      'precision mediump float; varying vec3 v_color; void main() { gl_FragColor = vec4(v_color, 1.0); }',
    );
    const mesh = new GlMesh(gl, MeshFactory.quadMeshTrianglesVtx, new Uint16Array([0, 1, 2, 3, 4, 5]));
    mesh.registerShaderGeometryLayout(gl, program, { a_pos: { components: 2 } });
    // Six floats for each instance: the column, two fillers of 9 for `a_absent`, then the colour.
    const instances = new Float32Array([1, 9, 9, 1, 0, 0, 3, 9, 9, 0, 1, 0]);
    const layout = {
      a_column: { components: 1, divisor: 1 },
      a_absent: { components: 2, divisor: 1 },
      a_color: { components: 3, divisor: 1 },
    };
    // The absent attribute must still take up its two floats, so that the colour starts at the
    // fourth. If it were skipped, the fillers would be read as colour.
    expect(mesh.setInstanceStream(gl, program, instances, layout)).toBe(true);
    program.use(gl);
    mesh.render(gl, program, gl.TRIANGLES, 2);
    // Pixels 0 and 2 lie between the instances and keep the cleared black.
    expect([0, 1, 2, 3].map((x) => readPixel(gl, x).slice(0, 3))).toEqual([
      [0, 0, 0],
      [255, 0, 0],
      [0, 0, 0],
      [0, 255, 0],
    ]);
    mesh.destroy(gl);
    expect(gl.getError()).toBe(gl.NO_ERROR);
  });

  test('a texture that is made smaller may keep its room', () => {
    const gl = createContext(kind);
    const texture = new GlTexture(gl);
    texture.create(gl, 512, 512);
    // 256 of 512 is 0.5 and 128 of 512 is 0.25; the allocation itself stays, as the next line
    // checks.
    expect(texture.resize(gl, { x: 256, y: 128 }, true)).toEqual({ x: 0.5, y: 0.25 });
    expect(texture.dimensions).toEqual({ x: 512, y: 512 });
    // The same request without the flag gives up the larger storage, so the whole texture is used
    // again.
    expect(texture.resize(gl, { x: 256, y: 128 })).toEqual({ x: 1, y: 1 });
    expect(texture.dimensions).toEqual({ x: 256, y: 128 });
    expect(checkTextureDimensions({ x: 8000, y: 1 })).toBe(true);
    // The upper limit is exclusive: 8195 is the last side length accepted.
    expect(checkTextureDimensions({ x: 8196, y: 1 })).toBe(false);
    expect(checkTextureDimensions({ x: 0, y: 5 })).toBe(false);
  });

  test('a shader that does not build says which one and why', () => {
    const gl = createContext(kind);
    // Keeps the expected failures out of the test output.
    const quiet = vi.spyOn(console, 'error').mockImplementation(() => {});
    // The leading comment in the shader text supplies the `filename` checked below, and the last
    // argument the `programName`.
    const build = () =>
      GlProgram.constructWithSources(gl, quadVertex, '// file: broken\nvoid main() { oops }', 'mine');
    expect(build).toThrow(GlError);
    // Builds a second time, because `toThrow` checks the class but does not hand over the error
    // with its fields.
    try {
      build();
    } catch (error) {
      const { message, additionalInfo, emitToElastic } = error as GlError;
      expect(message).toBe('FRAGMENT shader compilation failed');
      expect(emitToElastic).toBe(true);
      expect(additionalInfo).toMatchObject({ filename: 'broken', programName: 'mine', contextLost: 'false' });
      expect(additionalInfo.shaderLog).toContain('oops');
    }
    const renderer = new GlRenderer('test');
    // The renderer does not pass the failure on as `GlProgram` does: it stays unready, and
    // `render` must then return without throwing.
    renderer.initFromSources(gl, quadVertex, 'oops');
    expect(renderer.renderReady).toBe(false);
    renderer.render(gl);
    quiet.mockRestore();
  });
});

test('sizes of formats follow the generation of the context', () => {
  const RG8 = 0x822b;
  // Outside WebGL 2 the format is not looked up in the second table and gets the fallback of 4
  // bytes.
  expect(sizeOf(RG8)).toBe(4);
  contextKind.isWebGl2 = true;
  expect(sizeOf(RG8)).toBe(2);
  contextKind.isWebGl2 = false;
});

test('an extension belongs to the context that gave it', () => {
  const name = 'OES_vertex_array_object';
  const [first, second] = [createContext('webgl'), createContext('webgl')];
  const extension = GlExtension.getExtension(first, name);
  expect(GlExtension.getExtension(first, name)).toBe(extension);
  // Extension objects work only with their own context, so a cache keyed by name alone would fail
  // here.
  expect(GlExtension.getExtension(second, name)).not.toBe(extension);
});
