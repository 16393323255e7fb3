// A point of a grid, from 0 to 1.
attribute vec2 aPos;
// The north-west and the south-east corner of the grid on the Mercator map, and in the texture.
uniform vec4 uXYRange;
uniform vec4 uTCRange;
varying vec2 vTc;
varying float vLight;

void main() {
  vec2 unit = mix(uXYRange.xy, uXYRange.zw, aPos);
  float lon = (fract(unit.x) - 0.5) * 2.0 * PI;
  float stretch = exp(PI - 2.0 * PI * unit.y);
  float ring = 2.0 / (stretch + 1.0 / stretch);
  vec3 point = ring * vec3(cos(lon), sin(lon), 0.5 * (stretch - 1.0 / stretch));
  vTc = mix(uTCRange.xy, uTCRange.zw, aPos);
  vLight = getLight(point);
  gl_Position = uMatMVP * vec4(point, 1.0);
}
