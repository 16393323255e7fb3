precision highp float;

attribute vec2 a_pos;
varying vec2 v_uv;

void main() {
  v_uv = a_pos / 8192.0;
  // The second argument lets the engine place the vertices that close the poles.
  gl_Position = projectTile(a_pos, a_pos);
}
