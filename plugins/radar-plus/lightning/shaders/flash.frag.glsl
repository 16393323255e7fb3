varying vec2 v_offset;
varying float v_alpha;

void main() {
  float nearness = max(1.0 - length(v_offset), 0.0);
  gl_FragColor = vec4(v_alpha * nearness * nearness * (1.5 - 0.5 * nearness));
}
