#pragma particle

// How far a particle has come since its trail began: its way followed backwards, each step with the turn of the last.
void main() {
  vec2 head = decodePair(texture2D(sState, gl_FragCoord.xy / 256.0));
  vec2 place = head;
  vec2 vector = readVector(place);
  vec2 previous = vector;
  for (int i = 0; i < 4; i++) {
    place -= (1.5 * vector - 0.5 * previous) * uStep / 4.0;
    previous = vector;
    vector = readVector(place);
    if (isUnknown(vector)) vector = previous;
  }
  gl_FragColor = encodePair((head - place) * 0.5 + 0.5, vec2(0.5));
}
