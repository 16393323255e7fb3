attribute vec3 aPoint;
// From −1 to 1, upwards.
attribute vec2 aCorner;
// Layout pixels.
attribute float aSize;
attribute vec2 aCell;
attribute vec4 aOutline;
// A layout pixel in radii of the globe, and the room around an icon in layout pixels.
uniform float uPixel;
uniform float uMargin;
// From 0 to 1 across the icon, and beyond it in its margin.
varying vec2 vPlace;
varying vec2 vCell;
// A layout pixel as a share of the icon.
varying float vPixel;
varying vec3 vOutline;
varying float vRimFade;

void main() {
  vec3 east = normalize(vec3(-aPoint.y, aPoint.x, 0.0));
  vec3 north = cross(aPoint, east);
  vCell = aCell;
  vPixel = 1.0 / aSize;
  vPlace = 0.5 + vec2(0.5, -0.5) * aCorner * (1.0 + 2.0 * uMargin * vPixel);
  vOutline = aOutline.rgb / 255.0;
  vRimFade = fadeAtRim(aPoint, 0.25, 0.42);
  vec2 reach = aCorner * (aSize + 2.0 * uMargin) * uPixel;
  gl_Position = uMatMVP * vec4(aPoint + reach.x * east + reach.y * north, 1.0);
}
