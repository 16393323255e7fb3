attribute vec2 aPos;
// Where the texture's first and last corner go, in clip space.
uniform vec4 uRect;
varying vec2 vTc;

void main() {
  vTc = aPos;
  gl_Position = vec4(mix(uRect.xy, uRect.zw, aPos), 0.0, 1.0);
}
