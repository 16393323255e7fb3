// Shapes both bands by the gammas of the bright and the dark end; blue becomes the relief of the cloud tops.
uniform sampler2D u_tex_original;
uniform vec2 u_texel;
uniform vec2 u_gammas;
varying vec2 v_uv;

vec4 shape(vec4 values) {
  return pow(max(1.0 - pow(clamp(1.0 - values, 1e-6, 1.0), u_gammas.xxxx), 1e-6), u_gammas.yyyy);
}

float readInfrared(float x, float y) {
  return texture2D(u_tex_original, v_uv + vec2(x, y) * u_texel).r;
}

void main() {
  vec4 texel = texture2D(u_tex_original, v_uv);
  vec4 around = shape(vec4(readInfrared(1.0, 0.0), readInfrared(-1.0, 0.0), readInfrared(0.0, -1.0), readInfrared(0.0, 1.0)));
  gl_FragColor = vec4(shape(texel).rg, 0.5 + dot(around, vec4(1.0, -1.0, 1.6, -1.6)), texel.a);
}
