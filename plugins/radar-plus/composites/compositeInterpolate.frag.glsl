// Moves two frames along the flow to a time between them, or one frame beyond its own.
uniform sampler2D u_tex_previous_frame;
uniform sampler2D u_tex_following_frame;
uniform sampler2D u_tex_flow_frame;
uniform vec4 u_flow_uv_transform;
// From a flow's distance to its middle value to the way back to the earlier frame (xy) and to the later one (zw).
uniform vec4 u_flow_denormalize;
uniform float u_interpolation_factor;
varying vec2 v_uv;

// Nothing but zeros means that the motion is not known.
vec2 isKnown(vec4 flow) {
  return step(1e-5, flow.rb + flow.ga);
}

#ifdef SATELLITE
uniform int u_num_flow_samples;
uniform vec2 u_flow_multi_sample_points[12];
uniform vec2 u_blur_radius;

vec4 readMotion(vec2 uv) {
  vec4 sum = texture2D(u_tex_flow_frame, uv);
  vec2 count = isKnown(sum);
  for (int i = 0; i < 12; i++) {
    if (i >= u_num_flow_samples) break;
    vec4 flow = texture2D(u_tex_flow_frame, uv + u_flow_multi_sample_points[i] * u_blur_radius);
    sum += flow;
    count += isKnown(flow);
  }
  return (sum / max(count, 1.0).xxyy - 0.5) * min(count, 1.0).xxyy;
}

// The infrared band follows red and green of the flow, the visible one blue and alpha.
vec4 readFrame(sampler2D frame, vec4 motion, vec2 way) {
  vec4 infrared = texture2D(frame, v_uv + motion.rg * way);
  vec4 visible = texture2D(frame, v_uv + motion.ba * way);
  return vec4(infrared.r, visible.g, infrared.b, max(infrared.a, visible.a));
}

bool isGap(vec4 texel) {
  return texel.a < 0.5;
}
#else
vec4 readMotion(vec2 uv) {
  vec4 flow = texture2D(u_tex_flow_frame, uv);
  return (flow - 0.5) * isKnown(flow).x;
}

vec4 readFrame(sampler2D frame, vec4 motion, vec2 way) {
  return texture2D(frame, v_uv + motion.rg * way);
}

bool isGap(vec4 texel) {
  return texel.r >= 0.99;
}
#endif

void main() {
  vec2 flowUv = v_uv * u_flow_uv_transform.xy + u_flow_uv_transform.zw;
  vec4 motion = readMotion(flowUv);
  vec4 previous = readFrame(u_tex_previous_frame, motion, u_flow_denormalize.xy);
  if (u_interpolation_factor == 0.0) {
    gl_FragColor = previous;
#ifndef SATELLITE
    // Ahead of all frames the radar's program asks this picture, too, whether anything is known.
    gl_FragColor.r = texture2D(u_tex_flow_frame, flowUv).b;
#endif
    return;
  }
  vec4 following = readFrame(u_tex_following_frame, motion, u_flow_denormalize.zw);
  // Weather mixed with a gap would seem to fade.
  float share = isGap(previous) ? 1.0 : isGap(following) ? 0.0 : u_interpolation_factor;
  gl_FragColor = mix(previous, following, share);
#ifdef SATELLITE
  // The nearer frame says where there is a gap; the radar's program asks that frame itself.
  gl_FragColor.a = u_interpolation_factor > 0.5 ? following.a : previous.a;
#endif
}
