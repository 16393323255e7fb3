uniform sampler2D u_tex_snapshot;
// From the view to the texture: factors, then what is added.
uniform vec4 u_transform;
varying vec2 v_uv;

void main() {
  gl_FragColor = texture2D(u_tex_snapshot, v_uv * u_transform.xy + u_transform.zw);
}
