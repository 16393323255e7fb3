/** Which generation of GPU context the map's engine draws with; filled once the engine has loaded. */
export const contextKind: { isWebGl2: boolean; context: 'WGL1' | 'WGL2' } = {
  isWebGl2: false,
  context: 'WGL1',
};
