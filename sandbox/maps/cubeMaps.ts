/** The Earth on the faces of a cube, for the globe. A face of level n is 2ⁿ pixels wide. */
export const cubeMaps = {
  darkmap: { suffix: 'jpg', levels: [10, 11, 12] },
  grayland: { suffix: 'png', levels: [9, 10, 11] },
  sat: { suffix: 'jpg', levels: [10, 11, 12] },
  outdoor: { suffix: 'jpg', levels: [10, 11, 12] },
};
export type CubeMapName = keyof typeof cubeMaps;

export const cubeFaces = ['Xp', 'Xn', 'Yp', 'Yn', 'Zp', 'Zn'] as const;
export type CubeFace = (typeof cubeFaces)[number];
