// 32000 to the globe's radius.
attribute vec4 aPos;
attribute vec4 aColor;
uniform float uAlpha;
varying vec4 vColor;

void main() {
  vColor = vec4(aColor.rgb, aColor.a * uAlpha) / 255.0;
  gl_Position = uMatMVP * vec4(aPos.xyz / 32000.0, 1.0);
}
