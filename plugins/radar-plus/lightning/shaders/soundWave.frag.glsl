uniform float u_alpha;
varying float v_side;

void main() {
  gl_FragColor = vec4(vec3(0.6, 0.8, 1.0) * u_alpha * (1.0 - v_side * v_side), 0.0);
}
