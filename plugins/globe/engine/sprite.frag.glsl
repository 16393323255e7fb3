uniform sampler2D sTex;
varying vec2 vTc;
varying vec4 vColor;

void main() {
  vec4 texel = texture2D(sTex, vTc);
#if defined(NAMES)
  gl_FragColor = vColor * texel;
#elif defined(TURNED)
  gl_FragColor = vec4(vColor.rgb, vColor.a * texel.g);
#else
  gl_FragColor = vColor * texel.gggr;
#endif
}
