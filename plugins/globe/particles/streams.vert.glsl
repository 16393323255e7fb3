attribute vec3 aPos;
// The fade along the streamline, and the edge of the strip: 0 or 2.
attribute vec2 aEdge;
// The direction across the flow, and the phase.
attribute vec4 aSide;
uniform vec3 uOrigin;
uniform float uPositionStep;
uniform float uHalfWidth;
uniform float uPhaseScale;
uniform float uPhaseOffset;
uniform float uAlpha;
varying float vBrightness;
varying float vAcross;
varying float vPhase;

void main() {
  vec3 point = uOrigin + aPos * uPositionStep;
  vBrightness = 0.275 * uAlpha * aEdge.x / 255.0 * fadeAtRim(point, 0.0, 0.3);
  vAcross = aEdge.y - 1.0;
  vPhase = aSide.w * uPhaseScale + uPhaseOffset;
  gl_Position = uMatMVP * vec4(point + unpackDirection(aSide.xyz) * uHalfWidth, 1.0);
}
