precision highp float;
uniform sampler2D sState;
uniform sampler2D sVectors;
uniform vec4 uVectorPlace;

// From the lower left corner of the view to 1 at the upper right one. A dead particle is all zero.
vec2 decodePlace(vec4 state) {
  return (state.xy * 256.0 + state.zw) * 255.0 / 65536.0;
}

// Towards the right and up; a length of 127 is full speed.
vec2 readVector(vec2 place) {
  vec4 texel = texture2D(sVectors, place * uVectorPlace.zw + uVectorPlace.xy);
  return texel.xy * 255.0 + texel.zw - 128.0;
}
