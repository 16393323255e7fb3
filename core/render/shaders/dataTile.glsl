// Where a display tile lies in its data tile: u_data_tile_scale_offset maps it to texture coordinates,
// u_data_tile_size_usable is its extent in cells of the data grid, u_data_tile_size_rcp the step to the next sample.
uniform sampler2D u_tex_main_data;
uniform vec4 u_data_tile_scale_offset;
uniform vec2 u_data_tile_size_usable;
uniform float u_data_tile_size_rcp;
uniform vec4 u_header_data_rescale;

vec2 getDataCoordinate(vec2 uv) {
  return uv * u_data_tile_scale_offset.xy + u_data_tile_scale_offset.zw;
}

// The shares of the grid points at the cell's corner, one step east, one step south, and south-east.
vec4 getWeights(vec2 f) {
  return vec4((1.0 - f.y) * (1.0 - f.x), (1.0 - f.y) * f.x, f.y * (1.0 - f.x), f.y * f.x);
}
