precision mediump float;
uniform sampler2D sTrails;
uniform vec4 uColor;
varying vec2 vPlace;

void main() {
  // The last traces of a trail never fade in 8 bits, so they stay below what is seen.
  gl_FragColor = max(texture2D(sTrails, vPlace).r * uColor - 0.1, 0.0);
}
