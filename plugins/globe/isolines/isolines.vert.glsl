// The point, 32000 to the globe's radius, and the edge of the ribbon: 0 or 2.
attribute vec4 aPos;
attribute vec4 aSide;
attribute vec4 aColor;
uniform float uHalfWidth;
uniform float uAlpha;
varying vec4 vColor;
varying float vAcross;

void main() {
  vec3 point = aPos.xyz / 32000.0;
  vAcross = aPos.w - 1.0;
  vColor = vec4(aColor.rgb, aColor.a * uAlpha * fadeAtRim(point, 0.2, 0.533)) / 255.0;
  gl_Position = uMatMVP * vec4(point + unpackDirection(aSide.xyz) * vAcross * uHalfWidth, 1.0);
}
