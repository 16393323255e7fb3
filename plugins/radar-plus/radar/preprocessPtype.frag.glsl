// Red: the code of the type. Green: that it is known.
uniform sampler2D u_channel0;
varying vec2 v_uv;

void main() {
  gl_FragColor = vec4(texture2D(u_channel0, v_uv).g, 1.0, 0.0, 1.0);
}
