// In pixels.
uniform float u_thickness;
varying vec2 v_offset;
varying float v_size;
varying float v_alpha;

void main() {
  float inwardPx = 0.5 * v_size * (1.0 - length(v_offset));
  // -1 on the outer edge of the ring, and 1 on the inner one.
  float side = clamp(2.0 * inwardPx / u_thickness - 1.0, -1.0, 1.0);
  gl_FragColor = vec4(vec3(0.6, 0.8, 1.0) * v_alpha * (1.0 - side * side), 0.0);
}
