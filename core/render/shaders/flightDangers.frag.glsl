precision highp float;
uniform sampler2D u_tex_danger;
uniform sampler2D u_tex_pattern;
// Cells of the pattern along the tile.
uniform float u_cells;
// The tile's offset in cells, and the repetitions of the pattern in a cell.
uniform vec4 u_pattern;
varying vec2 v_uv;

vec4 paint(vec3 color, float opacity, float patternOpacity, float pattern) {
  float alpha = mix(opacity, patternOpacity, pattern);
  return vec4(mix(color, vec3(1.0), pattern) * alpha, alpha);
}

void main() {
  vec2 cell = v_uv * u_cells + u_pattern.xy;
#ifdef UNKNOWN
  gl_FragColor = paint(vec3(0.35), 0.65, 0.6, texture2D(u_tex_pattern, cell * u_pattern.zw).a);
  return;
#endif
  float strength = texture2D(u_tex_danger, v_uv).r;
#ifdef THUNDER
  if (strength < 0.001) discard;
  gl_FragColor = paint(vec3(1.0, 1.0, 0.7), 0.2, 0.8, texture2D(u_tex_pattern, cell).b);
#else
  if (strength < 0.3) discard;
  float text = texture2D(u_tex_pattern, cell * u_pattern.zw).a;
#ifdef ICING
  gl_FragColor = strength >= 0.5
    ? paint(vec3(0.157, 0.314, 0.706), 0.8, 0.6, text)
    : paint(vec3(0.275, 0.588, 0.863), 0.45, 0.6, text);
#else
  gl_FragColor = strength >= 0.6
    ? paint(vec3(0.8, 0.2, 0.1), 0.7, 0.6, text)
    : paint(vec3(0.9, 0.6, 0.2), 0.4, 0.6, text);
#endif
#endif
}
