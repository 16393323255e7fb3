// The point on the globe, 16000 to its radius, and the rank of a text.
attribute vec4 aPos;
// From the point to the corner, and the corner's place in the texture, both in quarters of a pixel.
attribute vec4 aCorner;
attribute vec4 aColor;
attribute vec4 aDirection;
uniform vec2 uCanvasSize;
uniform vec2 uTextureSize;
// Device pixels for one of the sprite.
uniform float uScale;
uniform float uAlpha;
uniform vec2 uRimFade;
uniform float uRankFade;
varying vec2 vTc;
varying vec4 vColor;

void main() {
  vec3 point = aPos.xyz / 16000.0;
  vec4 position = uMatMVP * vec4(point, 1.0);
  vec2 pixel = (position.xy + 1.0) * 0.5 * uCanvasSize;
  vec2 offset = aCorner.xy * 0.25 * uScale;
  float alpha = uAlpha * fadeAtRim(point, uRimFade.x, uRimFade.y);
#ifdef TURNED
  vec2 along = normalize((uMatMVP * vec4(unpackDirection(aDirection.xyz), 0.0)).xy * uCanvasSize);
  // Whichever way the line runs, its text is never upside down.
  if (along.x < 0.0) along = -along;
  offset = offset.x * along + offset.y * vec2(-along.y, along.x);
#endif
#ifdef TEXTS
  pixel = floor(pixel + 0.5);
  alpha *= clamp(10.0 - uRankFade * aPos.w, 0.0, 1.0);
#endif
  vTc = aCorner.zw * 0.25 / uTextureSize;
  vColor = vec4(aColor.rgb, aColor.a * alpha) / 255.0;
  gl_Position = vec4((pixel + offset) / uCanvasSize * 2.0 - 1.0, alpha > 0.0 ? 0.0 : 2.0, 1.0);
}
