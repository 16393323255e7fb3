type Verdict<Data> =
  | { value: Data; issues?: undefined }
  | { issues: readonly { message: string; path?: readonly (PropertyKey | { key: PropertyKey })[] }[] };

/** What an answer must look like: any Standard Schema, such as those of `valibot`, that checks without waiting. */
export interface Shape<Data> {
  readonly '~standard': {
    readonly validate: (value: unknown) => Verdict<Data> | Promise<Verdict<Data>>;
  };
}

/** A shape from a plain test, for the core, which carries no library of shapes. */
export const shapeOf = <Data>(fits: (value: Partial<Data> | null | undefined) => boolean): Shape<Data> => ({
  '~standard': {
    validate: (value) => (fits(value as Data) ? { value: value as Data } : { issues: [] }),
  },
});

/** Throws where the value does not fit. The message names the place, never the value, which may be private. */
export function readShape<Data>(shape: Shape<Data>, value: unknown): Data {
  const verdict = shape['~standard'].validate(value) as Verdict<Data>;
  if (!verdict.issues) return verdict.value;
  const path = verdict.issues[0]?.path?.map((step) => String(typeof step === 'object' ? step.key : step));
  throw new Error(`${path?.length ? `"${path.join('.')}"` : 'it'} has another shape than expected`);
}
