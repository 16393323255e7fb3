uniform sampler2D sTex;
uniform float uAlpha;
varying vec2 vTc;
varying float vLight;

void main() {
#ifndef GRAY
  // Tiles hold their picture in alpha, and colours multiplied by it; the faces of a cube have only red.
  vec4 texel = texture2D(sTex, vTc);
#ifdef TILE
  float cover = texel.a;
  vec3 ink = texel.rgb / max(cover, 0.001);
#else
  float cover = texel.r;
  vec3 ink = vec3(0.06, 0.08, 0.12);
#endif
#endif

#if defined(GRAY)
  gl_FragColor = vec4(vec3(0.5 * vLight), uAlpha);
#elif defined(PICTURE)
  gl_FragColor = vec4(texel.rgb * vLight, uAlpha);
#elif defined(GRAY_LAND)
  gl_FragColor = vec4(vec3(0.5 * vLight), uAlpha * clamp(10.0 * cover - 5.0, 0.0, 1.0));
#elif defined(GRAY_SEA)
  gl_FragColor = vec4(vec3(0.5 * vLight), uAlpha * clamp(6.0 - 10.0 * cover, 0.0, 1.0));
#else
  gl_FragColor = vec4(ink, uAlpha * cover);
#endif
}
