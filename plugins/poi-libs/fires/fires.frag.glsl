precision highp float;

varying vec2 v_place;
varying vec2 v_strength;

/** A red glow, which has a yellow core where the fire is strong. */
void main() {
  float closeness = clamp(1.0 - dot(v_place, v_place), 0.0, 1.0);
  float intensity = min(0.3 + 15.0 * v_strength.x + 2.0 * v_strength.y, 1.5);
  float alpha = clamp(intensity * pow(closeness, 2.4) - 0.4, 0.0, 1.0);
  float green = clamp(intensity * pow(closeness, 3.8) - 0.7, 0.0, 1.0);
  gl_FragColor = vec4(min(1.5 * alpha, 1.0), green, 0.0, alpha) * step(0.001, alpha);
}
