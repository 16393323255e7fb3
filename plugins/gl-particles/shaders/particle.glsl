precision highp float;
uniform sampler2D sState;
uniform sampler2D sVectors;
uniform vec4 uVectorPlace;
// The way of a particle at full speed in the time that concerns the program, in parts of the area.
uniform vec2 uStep;

// Two numbers from 0 to 1 in 16 bits each.
vec2 decodePair(vec4 texel) {
  return (texel.xy * 256.0 + texel.zw) * 255.0 / 65536.0;
}

vec4 encodePair(vec2 pair, vec2 rounding) {
  vec2 steps = clamp(floor(pair * 65536.0 + rounding), 0.0, 65535.0);
  vec2 coarse = floor(steps / 256.0);
  return vec4(coarse, steps - coarse * 256.0) / 255.0;
}

// Towards the right and up, for a place counted from the lower left corner of the area; 1 is full speed.
vec2 readVector(vec2 place) {
  vec2 at = place * uVectorPlace.zw + uVectorPlace.xy;
  vec4 texel = at == clamp(at, 0.0, 1.0) ? texture2D(sVectors, at) : vec4(0.0);
  return (texel.xy * 255.0 + texel.zw - 128.0) / 127.0;
}

// Where no data tile is there yet.
bool isUnknown(vec2 vector) {
  return vector.x + vector.y < -1.6;
}

bool isCalm(vec2 vector) {
  return dot(vector, vector) < 0.00006;
}
