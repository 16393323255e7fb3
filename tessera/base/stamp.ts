let lastStamp = 0;

/** The object's number, given on first use and unique within the page. */
export function stamp(object: object): number {
  const stamped = object as { _tessera_id?: number };
  return (stamped._tessera_id ??= ++lastStamp);
}

export function falseFn(): false {
  return false;
}
