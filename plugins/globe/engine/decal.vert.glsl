// Lays the unit square flat on the globe.
attribute vec2 aPos;
uniform vec3 uPoint;
// From its middle to its right and to its upper side.
uniform vec3 uEast;
uniform vec3 uNorth;
// From −1 to 1, upwards.
varying vec2 vOffset;
varying float vRimFade;

void main() {
  vOffset = aPos * 2.0 - 1.0;
  vRimFade = fadeAtRim(uPoint, 0.25, 0.42);
  gl_Position = uMatMVP * vec4(uPoint + vOffset.x * uEast + vOffset.y * uNorth, 1.0);
}
