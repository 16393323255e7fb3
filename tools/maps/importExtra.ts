/** Packages that only the map data needs are not among the project's own: this asks for them. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export async function importExtra(name: string): Promise<any> {
  try {
    return await (name.endsWith('.json') ? import(name, { with: { type: 'json' } }) : import(name));
  } catch {
    const folder = name.split('/')[0];
    throw new Error(`makeMapData needs the package "${folder}": run "npm install --no-save ${folder}"`);
  }
}
