// Red: the state of the data. Green: reflectivity. The nearest frame covers the same area.
uniform sampler2D u_tex_data;
uniform sampler2D u_tex_nearest_frame;
uniform sampler2D u_tex_lookup;
uniform sampler2D u_tex_radar_coverage;
uniform sampler2D u_tex_data_state_pattern;
// Transforms lead from the view to a texture: factors, then what is added.
uniform vec4 u_data_transform;
uniform vec4 u_pattern_transform;
// The state beyond the edges of the data.
uniform float u_outer_state;
uniform float u_opacity;
uniform float u_time_lag_factor;
varying vec2 v_uv;

const float leastReflectivity = 0.025;
const float leastCoverage = 0.05;
const float patternsPerTile = 8.0;

vec2 transform(vec4 by) {
  return v_uv * by.xy + by.zw;
}

bool isInside(vec2 uv) {
  return uv == clamp(uv, 0.0, 1.0);
}

vec4 over(vec4 top, vec4 bottom) {
  float below = bottom.a * (1.0 - top.a);
  float alpha = top.a + below;
  return vec4((top.rgb * top.a + bottom.rgb * below) / max(alpha, 1e-4), alpha);
}

vec4 lookUp(float reflectivity) {
  return texture2D(u_tex_lookup, vec2((reflectivity * 255.0 + 0.5) / 256.0, 0.5));
}

#ifdef NOWCAST
uniform sampler2D u_tex_nowcast_pattern;
uniform float u_nowcast_blend_factor;
#endif

#ifdef TRAILS
uniform sampler2D u_tex_lightnings_accumulation;
uniform vec4 u_trails_transform;
#endif

#ifdef PTYPE
uniform sampler2D u_tex_ptype_previous;
uniform sampler2D u_tex_ptype_current;
uniform sampler2D u_tex_ptype_pattern;
uniform vec4 u_ptype_transform;
uniform float u_interpolation_factor;
// How many of its patterns fit into one of the others, and how strong they are.
uniform vec2 u_ptype_pattern;

// 1 in x for snow, in y for hail, in z where nobody can tell.
vec3 readType(sampler2D types) {
  vec4 type = texture2D(types, transform(u_ptype_transform));
  return type.g < 0.5 ? vec3(0.0, 0.0, 1.0) : vec3(type.r < 0.225, type.r > 0.75, 0.0);
}

vec3 hatch(vec3 colour, vec2 patternUv, float strength) {
  vec3 type = mix(readType(u_tex_ptype_previous), readType(u_tex_ptype_current), u_interpolation_factor);
  if (type == vec3(0.0)) return colour;
  vec3 signs = type * texture2D(u_tex_ptype_pattern, patternUv * u_ptype_pattern.x).rbg * u_ptype_pattern.y * strength;
  return mix(mix(colour, vec3(1.0), max(signs.x, signs.z)), vec3(0.0), signs.y);
}
#endif

vec4 drawEchoes(vec2 tileUv, bool isCovered) {
  vec2 uv = transform(u_data_transform);
  vec2 patternUv = tileUv * patternsPerTile;
  vec2 shown = vec2(0.0);
  vec2 nearest = vec2(u_outer_state, 0.0);
  if (isInside(uv)) {
    shown = texture2D(u_tex_data, uv).rg;
    nearest = texture2D(u_tex_nearest_frame, uv).rg;
  }
  float reflectivity = shown.g;
  float state = nearest.r;
#ifdef NOWCAST
  if (shown.r >= 0.99) state = 1.0;
#endif
  if (state >= 0.99 && isCovered) {
    return texture2D(u_tex_data_state_pattern, patternUv).r * vec4(0.5, 0.5, 0.5, 1.5);
  }

  vec4 colour = vec4(0.0);
  if (reflectivity >= leastReflectivity) colour = lookUp(reflectivity);
#ifdef NOWCAST
  // The newest frame shows through, the more so the further ahead the time is.
  if (nearest.g > 0.0) {
    vec4 seen = lookUp(nearest.g);
    seen.a *= texture2D(u_tex_nowcast_pattern, patternUv * 8.0).r * 1.25 * u_nowcast_blend_factor;
    colour = vec4(colour.a > 0.0 ? mix(colour.rgb, seen.rgb, seen.a * (1.0 - colour.a)) : seen.rgb, max(colour.a, seen.a));
  }
#endif
  if (colour.a == 0.0) return colour;

  if (state >= 0.4) colour.a *= 1.0 - texture2D(u_tex_data_state_pattern, patternUv).g;
#ifdef PTYPE
  colour.rgb = hatch(colour.rgb, patternUv, 1.0 - state);
#endif
  if (u_time_lag_factor >= 0.5 && fract((tileUv.x + tileUv.y) * 60.0) <= 0.5) colour.a *= 0.5;
  return colour;
}

void main() {
  vec2 tileUv = transform(u_pattern_transform);
  float coverage = texture2D(u_tex_radar_coverage, v_uv).r;
  bool isCovered = coverage >= leastCoverage;
  vec4 colour = drawEchoes(tileUv, isCovered);

#ifdef TRAILS
  vec2 trailsUv = transform(u_trails_transform);
  vec4 trails = isInside(trailsUv) ? texture2D(u_tex_lightnings_accumulation, trailsUv) : vec4(0.0);
  if (trails.a > 0.0) {
    trails.a *= texture2D(u_tex_data_state_pattern, tileUv * patternsPerTile).b;
    colour = over(colour, trails);
  }
#endif

#ifdef OVER_SATELLITE
  // Only the rim of the cover shows.
  vec4 mask = vec4(vec3(0.2), 0.3 * clamp(coverage >= 0.7 ? 2.7 - 3.0 * coverage : coverage, 0.0, 1.0));
#else
  vec4 mask = vec4(vec3(0.5), clamp(1.0 - 10.0 * coverage, 0.0, 1.0));
#endif
  colour = over(colour, mask);
  gl_FragColor = vec4(colour.rgb, colour.a * u_opacity);
}
