precision highp float;

#pragma tileLayer_defines
#pragma data_tile

uniform vec4 uColors[11];
varying vec2 v_uv;

void main() {
  vec2 p = getDataCoordinate(v_uv);
  vec4 weights = getWeights(fract(v_uv * u_data_tile_size_usable));
  float next = u_data_tile_size_rcp;
  vec4 a = texture2D(u_tex_main_data, p);
  vec4 b = texture2D(u_tex_main_data, p + vec2(next, 0.0));
  vec4 c = texture2D(u_tex_main_data, p + vec2(0.0, next));
  vec4 d = texture2D(u_tex_main_data, p + vec2(next, next));

  float logarithm = dot(vec4(a.r, b.r, c.r, d.r), weights) * u_header_data_rescale.x + u_header_data_rescale.y;
  float amount = max(0.0, exp2(logarithm) - 0.001);
  vec4 classes = vec4(a.g, b.g, c.g, d.g) * u_header_data_rescale.z + u_header_data_rescale.w;

  vec4 color = uColors[0];
  if (amount > 0.1) {
    for (int i = 1; i <= 10; i++) {
      vec4 isClass = step(vec4(float(i)), classes) * step(classes, vec4(float(i) + 1.0));
      if (dot(isClass, weights) > 0.45) color = uColors[i];
    }
  }
  gl_FragColor = vec4(color.rgb, 1.0);
}
