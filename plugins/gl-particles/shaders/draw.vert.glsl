#pragma particle
attribute vec4 aParticle;
uniform float uFirstColumn;
uniform vec2 uStep;
uniform vec2 uPixel;
uniform float uHalfWidth;
uniform float uHalfLength;
uniform float uOpacity[16];
varying float vSide;
varying float vOpacity;

void main() {
  vec4 state = texture2D(sState, (aParticle.xy + vec2(uFirstColumn + 0.5, 0.5)) / 256.0);
  vec2 place = decodePlace(state);
  vec2 vector = readVector(place);
  float size = length(vector);
  vec2 corner = aParticle.zw * 2.0 - 1.0;
  vSide = corner.x;
  vOpacity = uOpacity[int(aParticle.y / 16.0)];
  if (state == vec4(0.0) || size < 1.0) {
    gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
    return;
  }
  vec2 direction = vector / size;
  vec2 offset = vec2(direction.y, -direction.x) * corner.x * uHalfWidth + direction * corner.y * uHalfLength;
  // From where the particle was in the last frame to where it is.
  vec2 corner2 = place + offset * uPixel - (1.0 - aParticle.w) * vector / 127.0 * uStep;
  gl_Position = vec4(corner2 * 2.0 - 1.0, 0.0, 1.0);
}
