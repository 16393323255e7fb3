attribute vec2 a_pos;
// In clip space: half of the sprite, then its middle.
uniform vec4 u_strikeTransform;
varying vec2 v_offset;

void main() {
  v_offset = 2.0 * a_pos - 1.0;
  gl_Position = vec4(v_offset * u_strikeTransform.xy + u_strikeTransform.zw, 0.0, 1.0);
}
