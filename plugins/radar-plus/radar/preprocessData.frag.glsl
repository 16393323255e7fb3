// Red: the state of the data. Green: reflectivity, weaker by 6 dBZ where the data are not current.
uniform sampler2D u_channel0;
varying vec2 v_uv;

void main() {
  vec4 texel = texture2D(u_channel0, v_uv);
  float loss = texel.b > 15.5 / 255.0 ? 12.0 / 255.0 : 0.0;
  gl_FragColor = vec4(texel.b, max(texel.g - loss, 0.0), 0.0, 1.0);
}
