varying vec4 vPlace;
varying vec4 vColor;
// How far from the line's beginning, the length of a dash and the period; those of a solid line are 0.
varying vec3 vDash;

void main() {
  float beyond = max(max(-vPlace.x, vPlace.x - vPlace.z), 0.0);
  float alpha = vColor.a * clamp(vPlace.w - length(vec2(beyond, vPlace.y)), 0.0, 1.0);
  if (vDash.z > 0.0) {
    float place = mod(vDash.x, vDash.z);
    alpha *= 1.0 - clamp(abs(place - 0.5 * vDash.y - 0.5) - 0.5 * vDash.y + 0.5, 0.0, 1.0);
  }
  gl_FragColor = vec4(vColor.rgb * alpha, alpha);
}
