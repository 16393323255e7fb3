uniform vec4 uLineCol;
// The length of a dash and the period.
uniform vec2 uDash;
varying vec4 vPlace;
varying float vDash;

void main() {
  float beyond = max(max(-vPlace.x, vPlace.x - vPlace.z), 0.0);
  float alpha = uLineCol.a * clamp(vPlace.w - length(vec2(beyond, vPlace.y)), 0.0, 1.0);
#ifdef DASH
  alpha *= 1.0 - clamp(abs(mod(vDash, uDash.y) - 0.5 * uDash.x - 0.5) - 0.5 * uDash.x + 0.5, 0.0, 1.0);
#endif
  gl_FragColor = vec4(uLineCol.rgb * alpha, alpha);
}
