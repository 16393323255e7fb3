uniform sampler2D sTex;
uniform float uAlpha;
varying vec2 vTc;
varying float vLight;

void main() {
#ifndef GRAY
  // Tiles hold their picture in alpha, the faces of a cube in red.
#ifdef TILE
  float cover = texture2D(sTex, vTc).a;
#else
  float cover = texture2D(sTex, vTc).r;
#endif
#endif

#if defined(GRAY)
  gl_FragColor = vec4(vec3(0.5 * vLight), uAlpha);
#elif defined(GRAY_LAND)
  gl_FragColor = vec4(vec3(0.5 * vLight), uAlpha * clamp(10.0 * cover - 5.0, 0.0, 1.0));
#elif defined(GRAY_SEA)
  gl_FragColor = vec4(vec3(0.5 * vLight), uAlpha * clamp(6.0 - 10.0 * cover, 0.0, 1.0));
#else
  gl_FragColor = vec4(0.06, 0.08, 0.12, uAlpha * cover);
#endif
}
