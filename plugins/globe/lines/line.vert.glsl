#ifdef ANCHOR
// A corner of the unit square; the line goes from a point of the globe so many device pixels away.
attribute vec2 aPos;
uniform vec3 uAnchor;
uniform vec2 uOffset;
#else
// The segment's ends, 32000 to the globe's radius; their fourth components tell this vertex's end and side.
attribute vec4 aP1;
attribute vec4 aP2;
// Radians from the line's beginning to the two ends.
attribute vec2 aLength;
uniform float uLengthMult;
#endif
uniform vec2 uCanvasSize;
uniform float uWidth;
// Device pixels along and across the segment from its beginning, its length, and half of its width.
varying vec4 vPlace;
varying float vDash;

vec3 project(vec3 point) {
  vec4 clip = uMatMVP * vec4(point, 1.0);
  return vec3(clip.xy * 0.5 * uCanvasSize, clip.z);
}

void main() {
  float halfWidth = 0.5 * (uWidth + 1.0);
#ifdef ANCHOR
  vec2 corner = aPos;
  vec3 start = project(uAnchor);
  vec3 end = start + vec3(uOffset, 0.0);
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
  vDash = 0.0;
#else
  vDash = mix(aLength.x, aLength.y, place.x / span) * uLengthMult;
#endif
  vec2 pixel = start.xy + place.x * along + place.y * vec2(-along.y, along.x);
  gl_Position = vec4(2.0 * pixel / uCanvasSize, mix(start.z, end.z, corner.x), 1.0);
}
