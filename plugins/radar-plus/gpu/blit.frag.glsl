// Copies a part of a picture whose first row is its top into a target whose first row is its bottom.
uniform sampler2D u_channel0;
// From the target to the picture as it stands upright: factors, then what is added.
uniform vec4 u_part;
varying vec2 v_uv;

void main() {
  vec2 uv = v_uv * u_part.xy + u_part.zw;
  gl_FragColor = texture2D(u_channel0, vec2(uv.x, 1.0 - uv.y));
}
