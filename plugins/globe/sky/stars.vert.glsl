// The star's direction, 32000 long.
attribute vec4 aPos;
// The corner of its triangle in sixteenths of a pixel, and how much of the sprite's glow is cut off.
attribute vec4 aCorner;
attribute vec4 aColor;
uniform vec2 uCanvasSize;
varying vec2 vTc;
varying float vCut;
varying vec4 vColor;

void main() {
  vTc = aCorner.xy / 128.0 - 0.5;
  vCut = aCorner.z / 128.0;
  vColor = aColor / 128.0;
  gl_Position = uMatMVP * vec4(aPos.xyz / 32000.0, 1.0);
  gl_Position.xy += (aCorner.xy - 128.0) / 8.0 / uCanvasSize;
  gl_Position.z = min(gl_Position.z, 0.99);
}
