// Red: infrared. Green: visible. Blue: relief, 0.5 where flat. Alpha: 0 without data.
uniform sampler2D u_tex_data_emboss;
uniform sampler2D u_tex_data_blur;
uniform sampler2D u_tex_lookup;
uniform sampler2D u_tex_data_state_pattern;
// Transforms lead from the view to a texture: factors, then what is added.
uniform vec4 u_data_transform;
uniform vec4 u_pattern_transform;
uniform bool u_is_loading;
uniform bool u_is_under_radar;
uniform float u_opacity;
uniform float u_time_lag_factor;
varying vec2 v_uv;

vec4 drawClouds(vec4 embossed, vec4 blurred) {
  vec3 sharp = clamp(embossed + 0.5 * (embossed - blurred), 0.0, 1.0).rgb;
  float infrared = sharp.r;
  float light = embossed.b + 0.5;
#if defined(IRBT)
  // Under the radar its colours would be taken for echoes.
  vec3 colour = u_is_under_radar ? vec3(infrared) : texture2D(u_tex_lookup, vec2(infrared, 0.5)).rgb;
  return vec4(light * colour, 1.0);
#elif defined(VISIR)
  vec3 day = sharp.g * vec3(1.0, 0.67, 0.15);
  vec3 night = (infrared * vec3(0.8, 0.3, 0.0) + vec3(0.1, 0.15, 0.2)) * sharp.b;
  return vec4(day + night * (1.0 - day) + infrared * vec3(0.0, 0.35, 0.9), 1.0);
#else
  float cover = 1.0 - (1.0 - infrared) * (1.0 - sharp.g);
  float visible = max(infrared * sqrt(infrared) - 0.1, sharp.g);
  float white = (1.0 - (0.9 - 0.7 * infrared) * (0.9 - 0.7 * visible)) * min(1.0, 4.05 - 3.7 * infrared) * 1.1;
  return vec4(vec3(white * light + embossed.g - blurred.g), max(1.3 * cover - 0.3, 0.0));
#endif
}

void main() {
  vec2 uv = v_uv * u_data_transform.xy + u_data_transform.zw;
  vec2 tileUv = v_uv * u_pattern_transform.xy + u_pattern_transform.zw;
  bool isInside = uv == clamp(uv, 0.0, 1.0);
  vec4 embossed = texture2D(u_tex_data_emboss, uv);
  vec4 colour = vec4(0.0);
  if (isInside && embossed.a > 0.99) {
    colour = drawClouds(embossed, texture2D(u_tex_data_blur, uv));
    if (u_time_lag_factor >= 0.75) colour.a *= fract(30.0 * (tileUv.x + tileUv.y)) > 0.5 ? 0.75 : 0.25;
  } else if (isInside || !u_is_loading) {
    // What no satellite has seen must not pass for a clear sky.
    colour = vec4(vec3(0.5 - 0.7 * texture2D(u_tex_data_state_pattern, tileUv * 8.0).r), 1.0);
  }
  gl_FragColor = vec4(colour.rgb, colour.a * u_opacity);
}
