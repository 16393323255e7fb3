precision highp float;

#pragma data_tile

uniform sampler2D u_tex_preprocessed_tile;
uniform float u_tile_valid;
uniform sampler2D u_tex_pattern_primary;
uniform sampler2D u_tex_pattern_secondary;
uniform sampler2D u_tex_gradient_secondary;
uniform vec2 u_gradient_scale_offset;
uniform vec4 u_pattern_scale_offset;
uniform float u_pattern_opacity;
varying vec2 v_uv;

#if defined(RAIN) || defined(CLOUDS) || defined(CCL)
#define HAS_PATTERN
#endif

#ifdef HAS_PATTERN
// Fades a symbol in while its class gains the upper hand among the data points around the pixel.
vec4 getPresence(vec4 share) {
  return clamp(10.0 * share - 4.5, 0.0, 1.0);
}

float getPresence(float share) {
  return clamp(10.0 * share - 4.5, 0.0, 1.0);
}

// 1 for each value of one of the whole codes first to last; codes carry half a unit more, so that they round well.
vec4 isBetween(vec4 codes, float first, float last) {
  return step(vec4(first), codes) * step(codes, vec4(last + 1.0));
}

vec3 paint(vec3 color, vec4 codes, vec4 weights, float first, float last, float symbol, vec3 symbolColor, float strength) {
  float presence = getPresence(dot(isBetween(codes, first, last), weights));
  return mix(color, symbolColor, symbol * presence * strength);
}

vec3 addPattern(vec3 color, float mask) {
  vec2 p = getDataCoordinate(v_uv);
  vec4 weights = getWeights(fract(v_uv * u_data_tile_size_usable));
  float next = u_data_tile_size_rcp;
  vec4 green = vec4(
    texture2D(u_tex_main_data, p).g,
    texture2D(u_tex_main_data, p + vec2(next, 0.0)).g,
    texture2D(u_tex_main_data, p + vec2(0.0, next)).g,
    texture2D(u_tex_main_data, p + vec2(next, next)).g);
  green = green * u_header_data_rescale.z + u_header_data_rescale.w;
  vec2 place = gl_FragCoord.xy * u_pattern_scale_offset.xy + u_pattern_scale_offset.zw;

#ifdef RAIN
  vec4 snow = texture2D(u_tex_pattern_primary, place) * mask * u_pattern_opacity;
  vec4 storm = texture2D(u_tex_pattern_secondary, place) * mask * u_pattern_opacity;
  color = paint(color, green, weights, 6.0, 6.0, snow.r, vec3(0.85, 0.85, 1.0), 0.65);
  color = paint(color, green, weights, 4.0, 5.0, snow.g, vec3(1.0), 0.55);
  color = paint(color, green, weights, 7.0, 7.0, snow.b, vec3(0.8, 0.9, 1.0), 0.5);
  color = paint(color, green, weights, 8.0, 8.0, snow.a, vec3(0.8, 0.7, 1.0), 0.6);
  color = paint(color, green, weights, 9.0, 9.0, storm.r, vec3(1.0, 1.0, 0.7), 0.27);
  color = paint(color, green, weights, 10.0, 10.0, storm.g, vec3(1.0, 1.0, 0.7), 0.5);
  color = paint(color, green, weights, 11.0, 11.0, storm.b, vec3(1.0, 1.0, 0.7), 0.7);
  return paint(color, green, weights, 3.0, 3.0, storm.a, vec3(1.0, 0.8, 0.8), 0.9);
#endif

#ifdef CLOUDS
  float rain = dot(green, weights);
  // Values above 10 travel compressed tenfold.
  if (rain > 10.0) rain = 10.0 * rain - 90.0;
  vec4 tint = texture2D(u_tex_gradient_secondary, vec2(rain * u_gradient_scale_offset.x + u_gradient_scale_offset.y, 0.5));
  float isPainted = texture2D(u_tex_pattern_primary, place).r + tint.a > 1.0 ? 1.0 : 0.0;
  return mix(color, tint.rgb, isPainted * mask * u_pattern_opacity);
#endif

#ifdef CCL
  vec4 presence = getPresence(vec4(
    dot(isBetween(green, 1.0, 1.0) + isBetween(green, 3.0, 3.0), weights),
    dot(isBetween(green, 2.0, 2.0) + isBetween(green, 4.0, 4.0), weights),
    dot(isBetween(green, 6.0, 1000.0), weights),
    dot(isBetween(green, 3.0, 5.0) + isBetween(green, 7.0, 1000.0), weights)));
  vec4 pattern = texture2D(u_tex_pattern_primary, place) * vec4(vec3(u_pattern_opacity), 1.0);
  float lighter = min(pattern.r * presence.r + pattern.g * presence.g, 1.0) * 0.4;
  float darker = clamp(0.35 * pattern.a * presence.b + (pattern.b - 0.35) * presence.a, 0.0, 0.4);
  return mix(color, mix(color * (1.0 - darker), vec3(1.0), lighter), mask);
#endif
}
#endif

void main() {
  vec4 color = texture2D(u_tex_preprocessed_tile, v_uv);
  if (u_tile_valid > 0.5) {
#ifdef HAS_PATTERN
    if (color.a >= 0.5 / 255.0) color.rgb = addPattern(color.rgb, color.a);
#endif
    color.a = 1.0;
  }
#ifdef DEBUG_TILE_BORDER
  vec2 border = min(v_uv, 1.0 - v_uv);
  if (min(border.x, border.y) <= 0.0025) color.rgb = mix(color.rgb, vec3(1.0, 0.0, 0.0), 0.5);
#endif
  gl_FragColor = color;
}
