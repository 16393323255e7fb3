precision highp float;

#pragma tileLayer_defines

#ifdef BICUBIC
#define BILINEAR_ALPHA
#endif
#if defined(USE_BLUE_CHANNEL) && !defined(PNG)
#error The blue data texture channel is used both as opacity and as the main forecast value source . This is likely an error .
#endif

#ifdef USE_BLUE_CHANNEL
#define VALUE b
#else
#define VALUE r
#endif

#pragma data_tile

uniform bool u_data_tile_missing;
uniform sampler2D u_tex_gradient_main;
uniform vec2 u_gradient_scale_offset;
uniform vec2 u_passthrough_scale_offset;
uniform float u_log_offset;
uniform vec3 u_background_color;
varying vec2 v_uv;

#ifdef BICUBIC
vec2 interpolateCubic(vec2 x0, vec2 x1, vec2 x2, vec2 x3, float q) {
  vec2 a = 0.5 * (3.0 * (x1 - x2) + x3 - x0);
  vec2 b = x0 - 2.5 * x1 + 2.0 * x2 - 0.5 * x3;
  vec2 c = 0.5 * (x2 - x0);
  return clamp(((a * q + b) * q + c) * q + x1, 0.0, 1.0);
}

vec2 getChannels(vec2 p) {
  vec4 texel = texture2D(u_tex_main_data, p);
  return vec2(texel.VALUE, texel.g);
}

vec2 interpolateColumn(vec2 p, vec2 upper, vec2 lower, float q) {
  float d = u_data_tile_size_rcp;
  return interpolateCubic(getChannels(p - vec2(0.0, d)), upper, lower, getChannels(p + vec2(0.0, 2.0 * d)), q);
}

vec2 interpolateOuterColumn(vec2 p, float q) {
  return interpolateColumn(p, getChannels(p), getChannels(p + vec2(0.0, u_data_tile_size_rcp)), q);
}
#endif

float getOpacity(vec4 a, vec4 b, vec4 c, vec4 d, vec4 weights) {
#ifdef PNG
  vec4 marks = vec4(a.a, b.a, c.a, d.a);
#ifdef BILINEAR_ALPHA
  return dot(marks, weights) > 0.66 ? 1.0 : 0.0;
#else
  return min(min(marks.x, marks.y), min(marks.z, marks.w));
#endif
#else
  vec4 marks = vec4(a.b, b.b, c.b, d.b);
#ifdef BILINEAR_ALPHA
  return dot(marks, weights) > 0.33 ? 0.0 : 1.0;
#else
  return 1.0 - max(max(marks.x, marks.y), max(marks.z, marks.w));
#endif
#endif
}

void main() {
  vec2 p = getDataCoordinate(v_uv);
#ifdef DISPLAY_RAW
  gl_FragColor = texture2D(u_tex_main_data, p);
  return;
#endif
  vec2 f = fract(v_uv * u_data_tile_size_usable);
  vec4 weights = getWeights(f);
  float next = u_data_tile_size_rcp;
  vec4 a = texture2D(u_tex_main_data, p);
  vec4 b = texture2D(u_tex_main_data, p + vec2(next, 0.0));
  vec4 c = texture2D(u_tex_main_data, p + vec2(0.0, next));
  vec4 d = texture2D(u_tex_main_data, p + vec2(next, next));

  vec4 corners = vec4(a.VALUE, b.VALUE, c.VALUE, d.VALUE);
#ifdef BICUBIC
  vec2 channels = interpolateCubic(
    interpolateOuterColumn(p - vec2(next, 0.0), f.y),
    interpolateColumn(p, vec2(a.VALUE, a.g), vec2(c.VALUE, c.g), f.y),
    interpolateColumn(p + vec2(next, 0.0), vec2(b.VALUE, b.g), vec2(d.VALUE, d.g), f.y),
    interpolateOuterColumn(p + vec2(2.0 * next, 0.0), f.y),
    f.x);
#ifndef USE_BLUE_CHANNEL
  // Keeps the curve from overshooting at fronts and coasts.
  channels.x = clamp(
    channels.x,
    min(min(corners.x, corners.y), min(corners.z, corners.w)),
    max(max(corners.x, corners.y), max(corners.z, corners.w)));
#endif
#else
  vec2 channels = vec2(dot(corners, weights), dot(vec4(a.g, b.g, c.g, d.g), weights));
#endif

  float value = channels.x * u_header_data_rescale.x + u_header_data_rescale.y;
#ifdef LOG
  value = max(0.0, exp2(value) + u_log_offset);
#endif
  float shown = value;
#ifdef VECTOR_SIZE
  shown = length(vec2(value, channels.y * u_header_data_rescale.z + u_header_data_rescale.w));
#endif

  float opacity = u_data_tile_missing ? 0.0 : getOpacity(a, b, c, d, weights);
#ifdef PASSTHROUGH
  float grey = clamp(shown * u_passthrough_scale_offset.x + u_passthrough_scale_offset.y, 0.0, 1.0);
  gl_FragColor = vec4(vec3(grey), opacity);
#else
  vec2 place = vec2(shown * u_gradient_scale_offset.x + u_gradient_scale_offset.y, 0.5);
  vec3 color = mix(u_background_color, texture2D(u_tex_gradient_main, place).rgb, opacity);
  float pattern = 1.0;
#ifdef RAIN
  pattern = clamp((value - 0.07) / 0.06, 0.0, 1.0);
#endif
  gl_FragColor = vec4(color, pattern);
#endif

#ifdef DEBUG_BORDER
  vec2 border = min(v_uv, 1.0 - v_uv);
  if (min(border.x, border.y) < 0.005) gl_FragColor.rgb = vec3(1.0, 0.0, 0.0);
#endif
#ifdef DEBUG_SOURCE_BORDER
  vec2 sourceBorder = min(p, 256.0 / 257.0 - p);
  if (min(sourceBorder.x, sourceBorder.y) < 0.005 * u_data_tile_scale_offset.x) {
    gl_FragColor.rgb = vec3(0.0, 1.0, 1.0);
  }
#endif
#ifdef DEBUG_ICON
  if (max(v_uv.x, v_uv.y) < 0.1) gl_FragColor.rgb = mix(gl_FragColor.rgb, vec3(1.0), 0.5);
#endif
}
