// Thousandths of an axis, so that a gizmo of scale 1 has axes as long as `uScale`.
attribute vec3 aPos;
attribute vec4 aTc0;
uniform float uScale;
varying vec4 vColor;

void main() {
  vColor = aTc0 / 255.0;
  gl_Position = uMatMVP * vec4(aPos * uScale * 0.001, 1.0);
}
