precision highp float;

attribute vec2 a_corner;
// Left, top, right and bottom in clip space.
uniform vec4 u_rectangle;
varying vec2 v_texel;

void main() {
  v_texel = a_corner;
  gl_Position = vec4(mix(u_rectangle.xy, u_rectangle.zw, a_corner), 0.0, 1.0);
}
