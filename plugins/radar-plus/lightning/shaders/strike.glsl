// The place in the area of the meshes, the time and the number of the corner, each from 0 to 1.
attribute vec4 a_strike;
// From places to clip space: factors, then what is added.
uniform vec4 u_transform;
// Half of a sprite, in clip space.
uniform vec2 u_extent;
// What strikes after this share of the frame is not shown yet.
uniform float u_end;

// As a share of the frame.
float getTime() {
  return a_strike.z * (65535.0 / 60000.0);
}

// From 0 to 1, with y southwards.
vec2 getCorner() {
  float corner = floor(a_strike.w * 3.0 + 0.5);
  float row = step(1.5, corner);
  return vec2(corner - 2.0 * row, row);
}

vec4 placeCorner(float size) {
  float shownSize = getTime() <= u_end ? size : 0.0;
  return vec4(a_strike.xy * u_transform.xy + u_transform.zw + (2.0 * getCorner() - 1.0) * u_extent * shownSize, 0.0, 1.0);
}
