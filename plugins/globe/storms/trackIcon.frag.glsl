// With premultiplied alpha.
uniform sampler2D sTex;
// A cell of the texture, and half a texel of it, as shares.
uniform float uCell;
uniform float uEdge;
uniform float uAlpha;
varying vec2 vPlace;
varying vec2 vCell;
varying float vPixel;
varying vec3 vOutline;
varying float vRimFade;

vec4 getColor(vec2 place) {
  return texture2D(sTex, (vCell + clamp(place, uEdge, 1.0 - uEdge)) * uCell);
}

float getCover(float right, float down) {
  return getColor(vPlace + vec2(right, down) * vPixel).a;
}

void main() {
  float outline = max(
    max(getCover(1.0, 0.0), getCover(-1.0, 0.0)),
    max(getCover(0.0, 1.0), getCover(0.0, -1.0)));
  vec4 shadow = vec4(0.3, 0.3, 0.3, 1.0) * 0.5 * getCover(1.5, -2.0);
  vec4 icon = getColor(vPlace);
  gl_FragColor = (icon + mix(shadow, vec4(vOutline, 1.0), outline) * (1.0 - icon.a)) * uAlpha * vRimFade;
}
