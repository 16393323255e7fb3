// From 0 to 1 while a ripple runs outwards.
uniform float uPhase;
varying vec2 vOffset;

void main() {
  // In radii of the dot.
  float reach = 4.0 * length(vOffset);
  float centre = 1.0 - smoothstep(0.85, 1.1, reach);
  float across = (reach - 0.65 - 2.6 * uPhase) / 0.35;
  float ripple = 0.7 * max(0.0, 1.0 - across * across) * sin(uPhase * 3.14159);
  float shadow = 0.4 * (1.0 - smoothstep(1.0, 1.6, reach));
  float light = max(centre, ripple);
  gl_FragColor = vec4(vec3(light), max(light, shadow));
}
