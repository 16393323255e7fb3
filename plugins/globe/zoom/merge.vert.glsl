attribute vec2 aPos;
// The north-west and the south-east corner of a piece, from 0 to 1: in the target, and in its own texture.
uniform vec4 uRect;
uniform vec4 uPart;
// Cells hold the value of their corner, not of their middle: a coarser texture must be read a little further on.
uniform vec2 uShift;
varying vec2 vTc;

void main() {
  vTc = mix(uPart.xy, uPart.zw, aPos) + uShift;
  gl_Position = vec4(mix(uRect.xy, uRect.zw, aPos) * 2.0 - 1.0, 0.0, 1.0);
}
