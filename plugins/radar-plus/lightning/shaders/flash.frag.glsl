uniform float u_alpha;
varying vec2 v_offset;

void main() {
  float nearness = max(1.0 - length(v_offset), 0.0);
  gl_FragColor = vec4(u_alpha * nearness * nearness * (1.5 - 0.5 * nearness));
}
