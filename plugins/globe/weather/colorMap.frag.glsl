// Each texel of sSrc holds the gradient's entry for the point at its north-west corner, 0 without data.
uniform sampler2D sSrc;
uniform vec2 uSize;
uniform sampler2D sGrad;
uniform sampler2D sGrad2;
uniform sampler2D sPatt1;
uniform sampler2D sPatt2;
uniform float uPatternScale;
uniform vec3 uCol0;
uniform vec3 uCol1;
uniform vec3 uCol2;
uniform float uAlpha;
varying vec2 vTc;
varying float vLight;

const float leastEntry = 1.5 / 255.0;

vec4 lookUp(sampler2D gradient, float entry) {
  return texture2D(gradient, vec2((entry * 255.0 + 0.5) / 256.0, 0.5));
}

#ifdef BCB
vec4 getCubicWeights(float t) {
  return 0.5 * vec4(((2.0 - t) * t - 1.0) * t, (3.0 * t - 5.0) * t * t + 2.0, ((4.0 - 3.0 * t) * t + 1.0) * t, (t - 1.0) * t * t);
}

float readEntry(vec2 corner, float x, float y) {
  return texture2D(sSrc, corner + vec2(x, y) / uSize).r;
}

vec4 readRow(vec2 corner, float y) {
  return vec4(readEntry(corner, -1.0, y), readEntry(corner, 0.0, y), readEntry(corner, 1.0, y), readEntry(corner, 2.0, y));
}

// Points without data count as `standIn`.
float interpolateRow(vec4 row, vec4 weights, float standIn) {
  return dot(mix(vec4(standIn), row, step(leastEntry, row)), weights);
}

float interpolateCubic(vec2 corner, vec2 f, vec4 inner, float standIn) {
  vec4 across = getCubicWeights(f.x);
  vec4 rows = vec4(
    interpolateRow(readRow(corner, -1.0), across, standIn),
    interpolateRow(vec4(readEntry(corner, -1.0, 0.0), inner.xy, readEntry(corner, 2.0, 0.0)), across, standIn),
    interpolateRow(vec4(readEntry(corner, -1.0, 1.0), inner.zw, readEntry(corner, 2.0, 1.0)), across, standIn),
    interpolateRow(readRow(corner, 2.0), across, standIn));
  // Keeps the curve from overshooting at fronts and coasts.
  vec4 known = mix(vec4(standIn), inner, step(leastEntry, inner));
  vec2 low = min(known.xy, known.zw);
  vec2 high = max(known.xy, known.zw);
  return clamp(dot(rows, getCubicWeights(f.y)), min(low.x, low.y), max(high.x, high.y));
}
#endif

// Fades a pattern in while the classes `first` to `last` gain the upper hand among the four points.
float getPresence(vec4 classes, vec4 weights, float first, float last) {
  vec4 isClass = step(first - 0.5, classes) * step(classes, vec4(last + 0.5));
  return clamp(10.0 * dot(isClass, weights) - 4.5, 0.0, 1.0);
}

// `extras` are the second bytes of the four points.
vec3 addPattern(vec3 color, vec4 extras, vec4 weights) {
  vec2 place = gl_FragCoord.xy * vec2(uPatternScale, -uPatternScale);
#if defined(RAIN)
  vec4 classes = (extras * 255.0 - 12.0) / 25.0;
  vec4 snow = texture2D(sPatt1, place);
  vec4 storm = texture2D(sPatt2, place);
  color = mix(color, vec3(0.85, 0.85, 1.0), 0.65 * snow.r * getPresence(classes, weights, 4.0, 4.0));
  color = mix(color, vec3(1.0), 0.55 * snow.g * getPresence(classes, weights, 2.0, 2.0));
  color = mix(color, vec3(0.8, 0.9, 1.0), 0.5 * snow.b * getPresence(classes, weights, 3.0, 3.0));
  color = mix(color, vec3(0.8, 0.7, 1.0), 0.6 * snow.a * getPresence(classes, weights, 8.0, 8.0));
  color = mix(color, vec3(1.0, 1.0, 0.7), 0.27 * storm.r * getPresence(classes, weights, 5.0, 5.0));
  color = mix(color, vec3(1.0, 1.0, 0.7), 0.5 * storm.g * getPresence(classes, weights, 6.0, 6.0));
  color = mix(color, vec3(1.0, 1.0, 0.7), 0.7 * storm.b * getPresence(classes, weights, 7.0, 7.0));
  return mix(color, vec3(1.0, 0.8, 0.8), 0.9 * storm.a * getPresence(classes, weights, 1.0, 1.0));
#elif defined(CCL)
  vec4 classes = extras * 255.0 / 32.0;
  vec4 pattern = texture2D(sPatt1, place);
  float dotted = getPresence(classes, weights, 1.0, 1.0) + getPresence(classes, weights, 3.0, 3.0);
  float hatched = getPresence(classes, weights, 2.0, 2.0) + getPresence(classes, weights, 4.0, 4.0);
  float striped = getPresence(classes, weights, 3.0, 5.0) + getPresence(classes, weights, 7.0, 7.0);
  float darker = 0.4 * pattern.a * getPresence(classes, weights, 6.0, 7.0) + (pattern.b - 0.4) * striped;
  float lighter = 0.4 * min(pattern.r * dotted + pattern.g * hatched, 1.0);
  return mix(color * (1.0 - clamp(darker, 0.0, 0.4)), vec3(1.0), lighter);
#elif defined(CLOUDS)
  float rain = dot(extras, weights);
  vec4 tint = lookUp(sGrad2, rain);
  return rain > 0.0 && texture2D(sPatt1, place).r + tint.a > 1.0 ? tint.rgb : color;
#else
  return color;
#endif
}

void main() {
#ifdef SMOOTH
  vec3 color = lookUp(sGrad, texture2D(sSrc, vTc + 0.5 / uSize).r).rgb;
#else
  vec2 f = fract(vTc * uSize);
  vec2 corner = vTc + (0.5 - f) / uSize;
  vec4 a = texture2D(sSrc, corner);
  vec4 b = texture2D(sSrc, corner + vec2(1.0, 0.0) / uSize);
  vec4 c = texture2D(sSrc, corner + vec2(0.0, 1.0) / uSize);
  vec4 d = texture2D(sSrc, corner + 1.0 / uSize);
  vec4 entries = vec4(a.r, b.r, c.r, d.r);
  vec4 weights = vec4((1.0 - f.x) * (1.0 - f.y), f.x * (1.0 - f.y), (1.0 - f.x) * f.y, f.x * f.y);
  float known = dot(step(leastEntry, entries), weights);

#ifdef PTYPE
  // The kind that most of the four points have.
  vec4 votes = vec4(
    dot(vec4(equal(entries, entries.xxxx)), weights),
    dot(vec4(equal(entries, entries.yyyy)), weights),
    dot(vec4(equal(entries, entries.zzzz)), weights),
    dot(vec4(equal(entries, entries.wwww)), weights));
  vec4 winners = step(max(max(votes.x, votes.y), max(votes.z, votes.w)), votes);
  vec2 best = max((entries * winners).xy, (entries * winners).zw);
  vec3 color = lookUp(sGrad, max(best.x, best.y)).rgb;
  vec4 flags = a * weights.x + b * weights.y + c * weights.z + d * weights.w;
  color = flags.g > 0.27 ? uCol0 : flags.b > 0.27 ? uCol1 : flags.a > 0.27 ? uCol2 : color;
#else
  float entry = dot(entries, weights) / max(known, 0.001);
#ifdef BCB
  entry = interpolateCubic(corner, f, entries, entry);
#endif
  vec3 color = addPattern(lookUp(sGrad, entry).rgb, vec4(a.a, b.a, c.a, d.a), weights);
#endif
  color = mix(vec3(136.0 / 255.0), color, clamp(10.0 * known - 4.5, 0.0, 1.0));
#endif
  gl_FragColor = vec4(color * vLight, uAlpha);
}
