#ifdef ANCHOR
// The line goes from a point of the globe so many layout pixels, y downwards.
attribute vec3 aAnchor;
attribute vec2 aWay;
attribute vec2 aCorner;
uniform float uScale;
#else
// The segment's ends, 32000 to the globe's radius; their fourth components tell this vertex's end and side.
attribute vec4 aP1;
attribute vec4 aP2;
// Radians from the line's beginning to the two ends.
attribute vec2 aLength;
uniform float uLengthMult;
#endif
attribute vec4 aColor;
// Layout pixels: the width, the length of a dash and the period.
attribute vec4 aStyle;
uniform vec2 uCanvasSize;
uniform float uPxRatio;
uniform float uAlpha;
// Device pixels along and across the segment from its beginning, its length, and half of its width.
varying vec4 vPlace;
varying vec4 vColor;
varying vec3 vDash;

vec3 project(vec3 point) {
  vec4 clip = uMatMVP * vec4(point, 1.0);
  return vec3(clip.xy * 0.5 * uCanvasSize, clip.z);
}

void main() {
  float halfWidth = 0.5 * (aStyle.x * uPxRatio + 1.0);
  vColor = vec4(aColor.rgb, aColor.a * uAlpha) / 255.0;
#ifdef ANCHOR
  vec2 corner = aCorner;
  vec3 start = project(aAnchor);
  vec3 end = start + vec3(vec2(aWay.x, -aWay.y) * uScale * uPxRatio, 0.0);
  vColor.a *= fadeAtRim(aAnchor, 0.25, 0.42);
#else
  vec2 corner = vec2(aP1.w, aP2.w);
  vec3 start = project(aP1.xyz / 32000.0);
  vec3 end = project(aP2.xyz / 32000.0);
  // It narrows to nothing at the rim, where it would fold over.
  float aside = 1.0 - clamp(dot(mix(aP1.xyz, aP2.xyz, corner.x) / 32000.0, uDirToCam), 0.0, 1.0);
  halfWidth *= 1.0 - aside * aside * aside * aside;
#endif
  float span = max(distance(start.xy, end.xy), 0.001);
  vec2 along = span > 0.001 ? (end.xy - start.xy) / span : vec2(1.0, 0.0);
  vec2 place = vec2(corner.x * span, 0.0) + (corner * 2.0 - 1.0) * halfWidth;
  vPlace = vec4(place, span, halfWidth);
#ifdef ANCHOR
  vDash = vec3(0.0);
#else
  vDash = vec3(mix(aLength.x, aLength.y, place.x / span) * uLengthMult, aStyle.yz);
#endif
  vec2 pixel = start.xy + place.x * along + place.y * vec2(-along.y, along.x);
  gl_Position = vec4(2.0 * pixel / uCanvasSize, mix(start.z, end.z, corner.x), 1.0);
}
