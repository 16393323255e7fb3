// The place, then the time as a share of the frame.
attribute vec3 a_strike;
attribute vec2 a_corner;
// From places to clip space: factors, then what is added.
uniform vec4 u_transform;
// Half of a sprite, in clip space.
uniform vec2 u_extent;
// What strikes after this share of the frame is not shown yet.
uniform float u_end;

vec4 placeCorner(float size) {
  float shownSize = a_strike.z <= u_end ? size : 0.0;
  return vec4(a_strike.xy * u_transform.xy + u_transform.zw + (2.0 * a_corner - 1.0) * u_extent * shownSize, 0.0, 1.0);
}
