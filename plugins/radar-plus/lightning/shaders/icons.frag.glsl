// Green: the bolt. Blue: the bolt with its glow.
uniform sampler2D u_tex_atlas;
uniform float u_glow_share;
varying vec2 v_uv;
varying float v_alpha;

// A bolt is white at first and violet later; its glow is a dark rim that sets it off from older ones.
void main() {
  vec4 icon = texture2D(u_tex_atlas, v_uv);
  float cover = mix(icon.g, icon.b, u_glow_share) * v_alpha;
  float body = icon.g * cover;
  vec3 colour = mix(vec3(0.9, 0.5, 1.0), vec3(1.1, 0.95, 1.2), body) * clamp(4.0 * body - 0.1, 0.0, 1.0);
  gl_FragColor = vec4(colour, 0.92 * cover);
}
