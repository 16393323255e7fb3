uniform sampler2D sTex;
varying vec2 vTc;
varying vec4 vColor;

void main() {
  vec4 texel = texture2D(sTex, vTc);
#if defined(TEXTS)
  gl_FragColor = vColor.a * texel;
#elif defined(TURNED)
  gl_FragColor = vec4(vColor.rgb, vColor.a * texel.g);
#else
  gl_FragColor = vColor * texel.gggr;
#endif
}
