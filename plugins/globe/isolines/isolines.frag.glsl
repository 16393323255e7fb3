varying vec4 vColor;
varying float vAcross;

void main() {
  gl_FragColor = vec4(vColor.rgb, vColor.a * (1.0 - vAcross * vAcross));
}
