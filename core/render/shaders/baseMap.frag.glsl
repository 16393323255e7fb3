precision highp float;

uniform sampler2D u_tex;
varying vec2 v_uv;

const float texel = 1.0 / 256.0;
const vec3 seaColor = vec3(0.114, 0.22, 0.51);
const vec3 landColor = vec3(0.176, 0.266, 0.0);

float getCover(float x, float y) {
  float land = texture2D(u_tex, v_uv + vec2(x, y) * texel).a;
#ifdef SEA
  return 1.0 - land;
#else
  return land;
#endif
}

void main() {
#if defined(MASK)
  // Only what is covered all around stays clear, so the mask reaches a little over the coast.
  float cover = getCover(-1.0, 0.0) + getCover(-1.0, -1.0) + getCover(1.0, 0.0) + getCover(0.0, -1.0) + getCover(0.0, 1.0);
  gl_FragColor = cover > 1200.0 / 256.0 ? vec4(0.0) : vec4(0.5, 0.5, 0.5, 1.0);
#elif defined(COLORED)
  gl_FragColor = vec4(mix(seaColor, landColor, texture2D(u_tex, v_uv).a), 1.0);
#else
  gl_FragColor = texture2D(u_tex, v_uv);
#endif
}
