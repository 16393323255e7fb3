#pragma particle
// Column and row in the pool, tail or head, side.
attribute vec4 aTrail;
uniform sampler2D sWays;
uniform float uFirstColumn;
uniform vec2 uAreaPixels;
uniform vec2 uScale;
uniform float uHalfWidth;
uniform float uHalfLength;
uniform vec2 uLives[16];
varying vec2 vPlace;
varying float vBend;
varying float vLife;

void main() {
  vec2 texel = (aTrail.xy + vec2(uFirstColumn + 0.5, 0.5)) / 256.0;
  vec4 state = texture2D(sState, texel);
  vec2 head = decodePair(state);
  vec2 vector = readVector(head);
  if (state == vec4(0.0) || isCalm(vector) || isUnknown(vector)) {
    gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
    return;
  }
  vec2 tangent = normalize(vector);
  vec2 way = (decodePair(texture2D(sWays, texel)) * 2.0 - 1.0) * uAreaPixels;
  float size = length(way);
  vec2 along = size > 0.5 ? way / size : tangent;
  vec2 across = vec2(-along.y, along.x);

  // The trail is a parabola over the straight way that ends in the direction of the motion.
  float slope = dot(tangent, across) / max(dot(tangent, along), 0.5);
  vBend = -0.25 * slope * size;
  float x = aTrail.z * size + (aTrail.z * 2.0 - 1.0) * uHalfLength;
  float y = aTrail.w > 0.5 ? max(vBend, 0.0) + uHalfWidth : min(vBend, 0.0) - uHalfWidth;
  vPlace = vec2(aTrail.z, y);
  vec2 lives = uLives[int(aTrail.y / 16.0)];
  vLife = mix(lives.x, lives.y, aTrail.z);
  vec2 place = head + (along * (x - size) + across * y) / uAreaPixels;
  gl_Position = vec4((place * 2.0 - 1.0) * uScale, 0.0, 1.0);
}
