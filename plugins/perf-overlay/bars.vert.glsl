attribute vec2 a_pos;
attribute vec4 a_color;
varying lowp vec4 v_color;

void main() {
  v_color = a_color;
  gl_Position = vec4((2.0 * a_pos - 1.0) * vec2(1.0, -1.0), 0.0, 1.0);
}
