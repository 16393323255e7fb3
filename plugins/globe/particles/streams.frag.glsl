varying float vBrightness;
varying float vAcross;
varying float vPhase;

// A bright head at the end of each period, and a tail that fades behind it.
void main() {
  float ripe = fract(vPhase);
  ripe *= ripe;
  float light = clamp(ripe * ripe * vBrightness - 0.05, 0.0, 0.4) * (1.0 - vAcross * vAcross) * 3.0;
  gl_FragColor = vec4(vec3(light), 0.0);
}
