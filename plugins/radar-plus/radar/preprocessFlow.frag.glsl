// The picture holds the motion towards east above that towards south.
uniform sampler2D u_channel0;
varying vec2 v_uv;

void main() {
  vec2 upper = v_uv * vec2(1.0, 0.5);
  gl_FragColor = vec4(texture2D(u_channel0, upper).r, texture2D(u_channel0, upper + vec2(0.0, 0.5)).r, 0.0, 1.0);
}
