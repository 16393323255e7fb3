#pragma particle
uniform sampler2D sNoise;
uniform vec2 uNoiseShift;
uniform vec2 uStep;
uniform bool uHasViewMoved;
uniform vec4 uOldView;

bool isInside(vec2 place) {
  return place == clamp(place, 0.0, 1.0);
}

void main() {
  vec2 texel = gl_FragCoord.xy / 256.0;
  vec4 state = texture2D(sState, texel);
  vec4 noise = texture2D(sNoise, texel + uNoiseShift);
  vec2 place = decodePlace(state);
  if (uHasViewMoved) {
    // The particles stay on the map. Those that left the view, and as many others as it takes, move to where the
    // view is new, so that their density is even at every moment.
    place = place * uOldView.zw + uOldView.xy;
    vec2 other = fract(noise.xy + noise.zw / 256.0);
    if (!isInside(place) || !isInside((other - uOldView.xy) / uOldView.zw)) place = other;
  }
  vec2 vector = readVector(place);
  if (state == vec4(0.0) || length(vector) < 1.0) {
    gl_FragColor = vec4(0.0);
    return;
  }
  place = fract(place + vector / 127.0 * uStep);
  // Rounding at random keeps slow particles on their way.
  vec2 steps = min(floor(place * 65536.0 + noise.xy), 65535.0);
  vec2 coarse = floor(steps / 256.0);
  gl_FragColor = vec4(coarse, max(steps - coarse * 256.0, 1.0)) / 255.0;
}
