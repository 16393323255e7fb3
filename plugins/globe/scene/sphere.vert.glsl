attribute vec3 aPos;
attribute vec2 aTc0;
varying vec2 vTc;
varying float vLight;

void main() {
  vTc = aTc0;
  vLight = getLight(aPos);
  gl_Position = uMatMVP * vec4(aPos, 1.0);
}
