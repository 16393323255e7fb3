// The star's direction, 32000 long, and how much of the sprite's glow is cut off.
attribute vec4 aPos;
attribute vec4 aColor;
uniform vec2 uCanvasSize;
// The globe's diameter in device pixels.
uniform float uGlobeSize;
varying float vCut;
varying vec4 vColor;

void main() {
  vCut = aPos.w / 128.0;
  vColor = aColor / 128.0;
  gl_Position = uMatMVP * vec4(aPos.xyz / 32000.0, 1.0);
  gl_PointSize = 8.0;
  // Most stars stand behind the Earth with all of their glow, and need not be drawn.
  bool isHidden = length(gl_Position.xy * uCanvasSize) < uGlobeSize - 2.0 * gl_PointSize;
  gl_Position.z = isHidden ? 2.0 : min(gl_Position.z, 0.99);
}
