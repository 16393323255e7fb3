import * as errors from '../../foundation/network/errors';
import { contextKind } from './contextKind';

export interface GlErrorOptions {
  cause?: unknown;
  additionalInfo?: Record<string, unknown>;
  /** Send it to the error-report service. */
  emitToElastic?: boolean;
}

/** A failure of the GPU with what the driver said about it. */
export class GlError extends Error {
  additionalInfo: Record<string, unknown>;
  emitToElastic: boolean;

  constructor(message: string, { cause, additionalInfo = {}, emitToElastic = false }: GlErrorOptions = {}) {
    super(message, cause === undefined ? undefined : { cause });
    this.name = 'GlError';
    this.additionalInfo = additionalInfo;
    this.emitToElastic = emitToElastic;
  }

  toObject() {
    const { message, additionalInfo, cause, emitToElastic } = this;
    return { message, additionalInfo, cause, emitToElastic };
  }
}

/** Reports the error when it is marked for the report service. */
export function logErrorWebGL(tag: string, error: GlError): void {
  if (!error.emitToElastic) return;
  errors.logError(tag, error.message, error, { webglVersion: contextKind.context, ...error.additionalInfo });
}
