// From the middle of the disc in radii, then how fast it gets full from its rim inwards.
varying vec3 v_disc;

void main() {
  gl_FragColor = vec4(clamp((1.0 - length(v_disc.xy)) * v_disc.z, 0.0, 1.0), 0.0, 0.0, 1.0);
}
