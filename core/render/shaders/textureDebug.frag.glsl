precision mediump float;
uniform sampler2D u_channel0;
uniform int u_flipY;
varying vec2 v_uv;

void main() {
  gl_FragColor = texture2D(u_channel0, u_flipY > 0 ? v_uv : vec2(v_uv.x, 1.0 - v_uv.y));
}
