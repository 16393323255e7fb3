attribute vec2 a_pos;
varying vec2 v_uv;

void main() {
  v_uv = a_pos;
  gl_Position = vec4(2.0 * a_pos - 1.0, 0.0, 1.0);
}
