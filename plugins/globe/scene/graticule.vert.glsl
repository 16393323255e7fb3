// A point just above the surface, 32000 to the radius, and the line's opacity in hundredths.
attribute vec4 aPos;
varying float vAlpha;

void main() {
  vAlpha = aPos.w * 0.01;
  gl_Position = uMatMVP * vec4(aPos.xyz / 32000.0, 1.0);
}
