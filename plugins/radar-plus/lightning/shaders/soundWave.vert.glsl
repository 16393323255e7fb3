// The direction, 0 on the inner and 1 on the outer edge, and -1 and 1 for the same.
attribute vec4 a_pos;
// In clip space: the radius, then the middle; and the thickness.
uniform vec4 u_strikeTransform;
uniform vec2 u_thickness;
varying float v_side;

void main() {
  v_side = a_pos.w;
  vec2 radius = max(u_strikeTransform.xy - (1.0 - a_pos.z) * u_thickness, 0.0);
  gl_Position = vec4(a_pos.xy * radius + u_strikeTransform.zw, 0.0, 1.0);
}
