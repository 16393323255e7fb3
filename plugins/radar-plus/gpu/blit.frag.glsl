// Copies a picture whose first row is its top into a target whose first row is its bottom.
uniform sampler2D u_channel0;
varying vec2 v_uv;

void main() {
  gl_FragColor = texture2D(u_channel0, vec2(v_uv.x, 1.0 - v_uv.y));
}
