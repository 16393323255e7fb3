// At the start and the end of the frame, premultiplied.
uniform vec4 u_prevFrameColor;
uniform vec4 u_nextFrameColor;
varying vec4 v_color;
varying vec2 v_offset;

void main() {
  v_color = mix(u_prevFrameColor, u_nextFrameColor, getTime());
  v_offset = 2.0 * getCorner() - 1.0;
  gl_Position = placeCorner(1.0);
}
