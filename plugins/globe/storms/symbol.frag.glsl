// The symbol's shape is in red.
uniform sampler2D sTex;
uniform vec3 uColor;
uniform float uAlpha;
// Half of a pixel, in radii of the disc.
uniform float uSoftness;
varying vec2 vOffset;
varying float vRimFade;

// On a white disc, which sets it off from the strong colours of a storm's wind.
void main() {
  float disc = 0.88 * smoothstep(0.0, 2.0 * uSoftness, 1.0 - length(vOffset));
  float shape = texture2D(sTex, 0.5 + vec2(0.5, -0.5) * vOffset).r;
  gl_FragColor = mix(vec4(disc), vec4(uColor, 1.0), shape) * uAlpha * vRimFade;
}
