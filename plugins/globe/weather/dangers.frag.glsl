// Each texel holds the strength of a danger at the point at its north-west corner, from 3 to 255, or 0 where it is unknown.
uniform sampler2D sThunder;
uniform sampler2D sTurbulence;
uniform sampler2D sIcing;
uniform sampler2D sSymbols;
// Bands of repeated words, one below the other.
uniform sampler2D sWords;
// The band for what is unknown.
uniform float uUnknownBand;
uniform vec2 uSize;
uniform float uSymbolScale;
uniform vec2 uWordScale;
uniform float uAlpha;
varying vec2 vTc;
varying float vLight;

const float unknown = -1.0;

float getStrength(sampler2D cells) {
  vec2 f = fract(vTc * uSize);
  vec2 corner = vTc + (0.5 - f) / uSize;
  vec4 entries = 255.0 * vec4(
    texture2D(cells, corner).r,
    texture2D(cells, corner + vec2(1.0, 0.0) / uSize).r,
    texture2D(cells, corner + vec2(0.0, 1.0) / uSize).r,
    texture2D(cells, corner + 1.0 / uSize).r);
  vec4 weights = vec4((1.0 - f.x) * (1.0 - f.y), f.x * (1.0 - f.y), (1.0 - f.x) * f.y, f.x * f.y);
  float known = dot(step(1.5, entries), weights);
  return known < 0.5 ? unknown : (dot(entries, weights) / known - 3.0) / 253.0;
}

float getWord(float band) {
  vec2 place = gl_FragCoord.xy * uWordScale;
  return texture2D(sWords, vec2(place.x, (band + fract(-place.y)) / 4.0)).a;
}

// Colours multiplied by alpha.
vec4 paint(vec3 color, float opacity, float patternOpacity, float pattern) {
  return vec4(mix(color, vec3(1.0), pattern), 1.0) * mix(opacity, patternOpacity, pattern);
}

void main() {
  float thunder = getStrength(sThunder);
  float turbulence = getStrength(sTurbulence);
  float icing = getStrength(sIcing);
  vec4 color = vec4(0.0);
  if (thunder > 0.002) {
    float symbol = texture2D(sSymbols, gl_FragCoord.xy * vec2(uSymbolScale, -uSymbolScale)).b;
    color = paint(vec3(1.0, 1.0, 0.7), 0.2, 0.8, symbol);
  } else {
    if (turbulence >= 0.6) color = paint(vec3(0.8, 0.2, 0.1), 0.7, 0.6, getWord(0.0));
    else if (turbulence >= 0.3) color = paint(vec3(0.9, 0.6, 0.2), 0.4, 0.6, getWord(0.0));
    vec4 ice = vec4(0.0);
    if (icing >= 0.5) ice = paint(vec3(0.157, 0.314, 0.706), 0.8, 0.6, getWord(1.0));
    else if (icing >= 0.3) ice = paint(vec3(0.275, 0.588, 0.863), 0.45, 0.6, getWord(1.0));
    color = ice + color * (1.0 - ice.a);
    if (color.a == 0.0 && min(thunder, min(turbulence, icing)) < 0.0) {
      color = paint(vec3(0.35), 0.65, 0.6, getWord(uUnknownBand));
    }
  }
  gl_FragColor = vec4(color.rgb * vLight, color.a) * uAlpha;
}
