#pragma particle
uniform sampler2D sNoise;
uniform vec2 uNoiseShift;
uniform bool uHasAreaMoved;
uniform vec4 uOldArea;

bool isInside(vec2 place) {
  return place == clamp(place, 0.0, 1.0);
}

void main() {
  vec2 texel = gl_FragCoord.xy / 256.0;
  vec4 state = texture2D(sState, texel);
  vec4 noise = texture2D(sNoise, texel + uNoiseShift);
  vec2 place = decodePair(state);
  if (uHasAreaMoved) {
    // The particles stay on the map. Those that left the area, and as many others as it takes, move to where the
    // area is new, so that their density is even at every moment.
    place = place * uOldArea.zw + uOldArea.xy;
    vec2 other = fract(noise.xy + noise.zw / 256.0);
    if (!isInside(place) || !isInside((other - uOldArea.xy) / uOldArea.zw)) place = other;
  }
  vec2 vector = readVector(place);
  if (state == vec4(0.0) || isCalm(vector)) {
    // Dead until its block starts anew.
    gl_FragColor = vec4(0.0);
    return;
  }
  if (isUnknown(vector)) vector = vec2(0.0);
  // Rounding at random keeps slow particles on their way.
  gl_FragColor = max(encodePair(fract(place + vector * uStep), noise.xy), vec4(0.0, 0.0, 1.0, 1.0) / 255.0);
}
