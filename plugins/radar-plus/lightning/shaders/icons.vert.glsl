// In frames: the age of the frame's start now and at the last drawing, and for how long an icon shows.
uniform float u_age;
uniform float u_former_age;
uniform float u_visibility;
// The left edge of the icon in the atlas, and its width.
uniform vec2 u_cell;
varying vec2 v_uv;
varying float v_alpha;

void main() {
  float time = getTime();
  vec2 corner = getCorner();
  float visibility = clamp(1.0 - (u_age - time) / u_visibility, 0.0, 1.0);
  float square = visibility * visibility;
  v_alpha = min(visibility, square * square * visibility + 0.3);
  v_uv = vec2(u_cell.x + corner.x * u_cell.y, corner.y);
  gl_Position = placeCorner(visibility == 0.0 ? 0.0 : time >= u_former_age ? 1.15 : 1.0);
}
