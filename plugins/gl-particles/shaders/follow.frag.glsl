precision highp float;
uniform sampler2D sTrails;
uniform vec4 uOldView;
uniform float uFade;
varying vec2 vPlace;

void main() {
  vec2 place = (vPlace - uOldView.xy) / uOldView.zw;
  gl_FragColor = place == clamp(place, 0.0, 1.0) ? texture2D(sTrails, place) * uFade : vec4(0.0);
}
