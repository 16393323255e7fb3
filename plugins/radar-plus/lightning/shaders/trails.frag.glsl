varying vec4 v_color;
varying vec2 v_offset;

void main() {
  gl_FragColor = v_color * max(0.0, 1.0 - dot(v_offset, v_offset));
}
