precision highp float;
uniform float uHalfWidth;
uniform float uSoftEdge;
uniform float uFade;
uniform vec4 uColor;
varying vec2 vPlace;
varying float vBend;
varying float vLife;

void main() {
  float distance = abs(vPlace.y - 4.0 * vBend * vPlace.x * (1.0 - vPlace.x));
  float coverage = clamp(uSoftEdge * (1.0 - distance / uHalfWidth), 0.0, 1.0);
  gl_FragColor = max(vLife * coverage * exp2(uFade * (1.0 - vPlace.x)) * uColor - 0.1, 0.0);
}
