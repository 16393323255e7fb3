// A glow in the star's colour, and a white core.
uniform sampler2D sTex;
uniform float uAlpha;
varying float vCut;
varying vec4 vColor;

void main() {
  vec2 light = max(texture2D(sTex, gl_PointCoord).ra - vCut, 0.0) * uAlpha;
  gl_FragColor = vColor * light.x + vColor.a * light.y;
}
