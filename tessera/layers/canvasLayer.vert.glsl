precision highp float;

attribute vec2 a_corner;
// Left, top, right and bottom in clip space.
uniform vec4 u_rectangle;
// The same of what is painted, from 0 to 1 in the picture.
uniform vec4 u_painted;
varying vec2 v_texel;

void main() {
  v_texel = mix(u_painted.xy, u_painted.zw, a_corner);
  gl_Position = vec4(mix(u_rectangle.xy, u_rectangle.zw, v_texel), 0.0, 1.0);
}
