attribute vec2 aCorner;
varying vec2 vPlace;

void main() {
  vPlace = aCorner;
  gl_Position = vec4(aCorner * 2.0 - 1.0, 0.0, 1.0);
}
