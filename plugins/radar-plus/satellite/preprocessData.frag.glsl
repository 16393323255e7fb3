// The picture holds the visible band above the infrared one, each inverted in every other cell of a checkerboard.
uniform sampler2D u_channel0;
varying vec2 v_uv;

void main() {
  vec2 upper = v_uv * vec2(1.0, 0.5);
  float visible = texture2D(u_channel0, upper).r;
  float infrared = texture2D(u_channel0, upper + vec2(0.0, 0.5)).r;
  if (visible + infrared > 0.0) {
    vec2 cell = floor(gl_FragCoord.xy / CHECKERBOARD_CELL_PX);
    if (mod(cell.x + cell.y, 2.0) < 0.5) visible = 1.0 - visible;
    else infrared = 1.0 - infrared;
  }
  gl_FragColor = vec4(infrared, visible, infrared, step(0.001, 2.0 * infrared + visible));
}
