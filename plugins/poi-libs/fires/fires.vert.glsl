precision highp float;

/** Corner of the square, 0 to 1. */
attribute vec2 a_uv;
/** Place in world widths, then the measures of power and area. */
attribute vec4 a_fire;

/** Width and height of the view, then its west and north edge, in world widths. */
uniform vec4 u_view;
/** Size of the smallest square in the two directions of the screen, then the copy of the world. */
uniform vec3 u_size;

varying vec2 v_place;
varying vec2 v_strength;

void main() {
  v_place = a_uv * 2.0 - 1.0;
  v_strength = a_fire.zw;
  vec2 centre = (a_fire.xy - u_view.zw + vec2(u_size.z, 0.0)) / u_view.xy * 2.0 - 1.0;
  float size = 1.0 + 5.0 * a_fire.z + a_fire.w / 4.0;
  gl_Position = vec4(centre.x, -centre.y, 0.0, 1.0);
  gl_Position.xy += v_place / 2.0 * size * u_size.xy;
}
