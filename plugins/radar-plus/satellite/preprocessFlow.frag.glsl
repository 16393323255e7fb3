// The picture holds the motion towards south on the left and towards east on the right, the visible band's above.
uniform sampler2D u_channel0;
varying vec2 v_uv;

float readQuarter(float x, float y) {
  return texture2D(u_channel0, (v_uv + vec2(x, y)) / 2.0).r;
}

void main() {
  gl_FragColor = vec4(readQuarter(1.0, 1.0), readQuarter(0.0, 1.0), readQuarter(1.0, 0.0), readQuarter(0.0, 0.0));
}
