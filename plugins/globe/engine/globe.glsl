// Stands before every vertex shader of the globe.
uniform mat4 uMatMVP;
uniform vec3 uDirToCam;

const float PI = 3.14159265;

// 1 in the middle of the view, darker towards the rim.
float getLight(vec3 point) {
  return pow(max(dot(point, uDirToCam), 0.0), 0.25);
}

// 0 where the cosine to the viewer is below `gone`, 1 from `whole` on.
float fadeAtRim(vec3 point, float gone, float whole) {
  return clamp((dot(point, uDirToCam) - gone) / (whole - gone), 0.0, 1.0);
}

vec3 unpackDirection(vec3 bytes) {
  return (bytes - 128.0) / 127.0;
}

