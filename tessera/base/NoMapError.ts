/** Raised by what needs a map while its object is on none. */
export class NoMapError extends Error {
  constructor(caller: string) {
    super(`tessera: ${caller} needs a map, but is on none. Add it to a map first.`);
    this.name = 'NoMapError';
  }
}
