uniform sampler2D u_tex_original;
uniform vec2 u_texel;
varying vec2 v_uv;

vec4 readAt(float x, float y) {
  return texture2D(u_tex_original, v_uv + 1.36 * vec2(x, y) * u_texel);
}

void main() {
  gl_FragColor = (readAt(1.0, 0.0) + readAt(-1.0, 0.0) + readAt(0.0, 1.0) + readAt(0.0, -1.0)) / 4.0;
}
