// Reads each grid point by itself: mixed with a neighbour that has no data, its vector would turn.
precision highp float;
uniform sampler2D sData;
uniform vec2 uGrid;
uniform vec4 uDecoder;
uniform vec3 uSpeed;
varying vec2 vPlace;

bool hasData(vec4 data) {
#ifdef BLUE_MARKS_GAPS
  return data.r + data.g + data.b > 0.000001 && data.b <= 128.0 / 255.0;
#else
  return data.r + data.g > 0.000001 && data.a >= 0.5;
#endif
}

void main() {
  vec4 data = texture2D(sData, vPlace * uGrid.x + uGrid.y);
  vec2 vector = (data.rg * uDecoder.xz + uDecoder.yw) * uSpeed.x;
  float size = length(vector);
  if (hasData(data) && size > 0.001) {
    vector *= min(127.0, 128.0 * max(pow(size, uSpeed.y), uSpeed.z)) / size;
  } else {
    vector = vec2(0.0);
  }
  vector += 128.0;
  vec2 whole = floor(vector);
  gl_FragColor = vec4(whole / 255.0, vector - whole);
}
