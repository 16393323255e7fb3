attribute vec2 aPos;
uniform vec3 uPoint;
// The radius of the dot in units of the globe, towards the east and the north.
uniform vec3 uEast;
uniform vec3 uNorth;
varying vec2 vOffset;

void main() {
  vOffset = (aPos * 2.0 - 1.0) * 4.0;
  gl_Position = uMatMVP * vec4(uPoint + vOffset.x * uEast + vOffset.y * uNorth, 1.0);
}
