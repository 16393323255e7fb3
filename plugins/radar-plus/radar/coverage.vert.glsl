// The place on the world map, then the corner of the radar's square.
attribute vec4 a_pos;
attribute float a_relative_range;
// From the world map to clip space: factors, then what is added.
uniform vec4 u_transform;
uniform float u_sharpness;
varying vec3 v_disc;

void main() {
  v_disc = vec3(a_pos.zw, u_sharpness * a_relative_range);
  gl_Position = vec4(a_pos.xy * u_transform.xy + u_transform.zw, 0.0, 1.0);
}
