/*
 * Times drawing the wind particles against drawing equally many plain points, within the app's own
 * WebGL context. It takes over the app's particle layer once that has a style, turns the animation
 * off, and then calls the layer's drawing steps by hand. Both kinds of drawing alternate through
 * 200 rounds on the same canvas.
 */
import { median, openApp, report } from '../harness.mjs';

/** Draws one frame of the moving wind, and as many plain points of the same width, each until the GPU is done. */
export default async function measureParticles() {
  const app = await openApp();
  const times = await app.page.evaluate(async () => {
    const { runOnGpu } = await import('@tessera');
    const { engineMap } = K.map.map;
    // They come after the first weather.
    const findLayer = () => engineMap.getLayer('gl-particles')?.implementation;
    while (!findLayer()?.style) await new Promise(requestAnimationFrame);
    const layer = findLayer();
    K.store.set('particlesAnim', 'off');
    const { gl } = engineMap.painter.context;
    const count = layer.style.countPerBlock * 16;

    const program = gl.createProgram();
    // GLSL here does not turn an integer into a float by itself, so a width of 2 must be written
    // as 2.0 for the shader to compile.
    const size = layer.style.width.toFixed(1);
    for (const [type, source] of [
      [
        gl.VERTEX_SHADER,
        `attribute vec2 at; void main() { gl_Position = vec4(at, 0, 1); gl_PointSize = ${size}; }`,
      ],
      [gl.FRAGMENT_SHADER, 'void main() { gl_FragColor = vec4(0.4); }'],
    ]) {
      const shader = gl.createShader(type);
      gl.shaderSource(shader, source);
      gl.compileShader(shader);
      gl.attachShader(program, shader);
    }
    gl.linkProgram(program);
    const buffer = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    // Two numbers a point, from -1 to 1, which is clip space, so the points cover the whole canvas
    // without a matrix.
    const places = Float32Array.from({ length: 2 * count }, () => Math.random() * 2 - 1);
    gl.bufferData(gl.ARRAY_BUFFER, places, gl.STATIC_DRAW);
    const drawPoints = () => {
      // Sets all it needs anew on each call, since the particles drawn in between use the same
      // context and leave their own state.
      gl.useProgram(program);
      gl.enable(gl.BLEND);
      gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
      gl.enableVertexAttribArray(0);
      gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
      gl.drawArrays(gl.POINTS, 0, count);
    };
    const drawParticles = () => {
      layer.prerender();
      // Whatever target `prerender` left bound, the second step must draw to the canvas at full
      // size, as the points do.
      gl.bindFramebuffer(gl.FRAMEBUFFER, null);
      gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
      layer.render();
    };
    const pixel = new Uint8Array(4);
    const measure = (draw) =>
      runOnGpu(engineMap, () => {
        gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
        const start = performance.now();
        draw();
        // Reading a pixel back makes the call wait until the GPU has finished; without it the time
        // would cover little more than issuing the commands.
        gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
        return performance.now() - start;
      });
    const times = { particles: [], points: [] };
    for (let i = 0; i < 200; i++) {
      times.particles.push(measure(drawParticles));
      times.points.push(measure(drawPoints));
      // Lets the browser have a frame after every tenth round, outside the timed part.
      if (i % 10 === 0) await new Promise(requestAnimationFrame);
    }
    return times;
  });
  report('One frame of the particles, beside plain points', median(times.particles), median(times.points), 3);
  await app.close();
}
