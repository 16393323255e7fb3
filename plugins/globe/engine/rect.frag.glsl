uniform sampler2D sTex;
uniform float uAlpha;
varying vec2 vTc;

void main() {
  gl_FragColor = texture2D(sTex, vTc) * uAlpha;
}
