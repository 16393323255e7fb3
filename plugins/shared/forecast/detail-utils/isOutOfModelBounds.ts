import { errors } from '@kovraCore';

/** Whether a forecast failed because the model does not reach the place. */
export const isOutOfModelBounds = (error: unknown): boolean =>
  error instanceof errors.HttpError &&
  error.status === 400 &&
  Boolean(error.responseText?.includes('"Out of model bounds"'));
