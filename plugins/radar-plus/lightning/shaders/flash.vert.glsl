// In clip space the middle; then the size in pixels, and the strength.
attribute vec4 a_flash;
attribute vec2 a_corner;
// Half of a pixel, in clip space.
uniform vec2 u_extent;
varying vec2 v_offset;
varying float v_size;
varying float v_alpha;

void main() {
  v_offset = 2.0 * a_corner - 1.0;
  v_size = a_flash.z;
  v_alpha = a_flash.w;
  gl_Position = vec4(v_offset * u_extent * v_size + a_flash.xy, 0.0, 1.0);
}
