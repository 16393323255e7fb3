// With premultiplied alpha.
uniform sampler2D sTex;
uniform vec3 uOutlineCol;
// A layout pixel as a share of the icon.
uniform float uPixel;
// The drawn square, with its room for outline and shadow, as a multiple of the icon.
uniform float uGrowth;
uniform float uAlpha;
varying vec2 vOffset;
varying float vRimFade;

float getCover(vec2 place, float right, float down) {
  return texture2D(sTex, place + vec2(right, down) * uPixel).a;
}

void main() {
  vec2 place = 0.5 + vec2(0.5, -0.5) * vOffset * uGrowth;
  float outline = max(
    max(getCover(place, 1.0, 0.0), getCover(place, -1.0, 0.0)),
    max(getCover(place, 0.0, 1.0), getCover(place, 0.0, -1.0)));
  vec4 shadow = vec4(0.3, 0.3, 0.3, 1.0) * 0.5 * getCover(place, 1.5, -2.0);
  vec4 icon = texture2D(sTex, place);
  gl_FragColor = (icon + mix(shadow, vec4(uOutlineCol, 1.0), outline) * (1.0 - icon.a)) * uAlpha * vRimFade;
}
