/** A failed request: `status` is the HTTP status, or 0 for a network failure or an abort. */
export class HttpError extends Error {
  override name = 'HttpError';

  constructor(
    readonly status: number,
    message: string,
    readonly responseText?: string,
  ) {
    super(message);
  }
}

export interface CustomErrorDetail {
  moduleName: string;
  msg: string;
  errorObject?: unknown;
  additionalInfo?: Record<string, unknown>;
}

declare global {
  interface DocumentEventMap {
    kovraCustomError: CustomEvent<CustomErrorDetail>;
  }
}

/**
 * The one call by which any module reports a problem: the error reporter hears it as the page event
 * `kovraCustomError`, a developer reads it on the console. `moduleName` is the caller's own tag.
 */
export function logError(
  moduleName: string,
  msg: string,
  errorObject?: unknown,
  additionalInfo?: Record<string, unknown>,
): void {
  if (typeof document !== 'undefined') {
    const detail: CustomErrorDetail = { moduleName, msg, errorObject, additionalInfo };
    document.dispatchEvent(new CustomEvent('kovraCustomError', { detail }));
  }
  console.error(moduleName, msg, ...[errorObject, additionalInfo].filter((part) => part !== undefined));
}

/** The status of an `HttpError`; undefined for anything else. */
export function getHttpErrStatus(error: unknown): number | undefined {
  return error instanceof HttpError ? error.status : undefined;
}
