precision mediump float;
uniform float uSoftEdge;
varying float vSide;
varying float vOpacity;

void main() {
  gl_FragColor = vec4(vOpacity * clamp(uSoftEdge * (1.0 - abs(vSide)), 0.0, 1.0));
}
