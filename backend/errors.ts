/** The error statuses that all four services answer with, and the HTTP code of each. */
const HTTP_CODES = {
  INVALID_ARGUMENT: 400,
  FAILED_PRECONDITION: 400,
  OUT_OF_RANGE: 400,
  UNAUTHENTICATED: 401,
  PERMISSION_DENIED: 403,
  NOT_FOUND: 404,
  ALREADY_EXISTS: 409,
  ABORTED: 409,
  RESOURCE_EXHAUSTED: 429,
  CANCELLED: 499,
  INTERNAL: 500,
  UNIMPLEMENTED: 501,
  UNAVAILABLE: 503,
  DEADLINE_EXCEEDED: 504,
} as const;

export type ErrorStatus = keyof typeof HTTP_CODES;

export function isErrorStatus(text: unknown): text is ErrorStatus {
  return typeof text === "string" && Object.hasOwn(HTTP_CODES, text);
}

/** A refusal whose status and message reach the caller unchanged. Any other error is answered as INTERNAL. */
export class ServiceError extends Error {
  constructor(
    readonly status: ErrorStatus,
    message: string,
    readonly details?: unknown,
  ) {
    super(message);
  }

  get httpCode(): number {
    return HTTP_CODES[this.status];
  }
}

/** Refuses what can't be done as things stand. People read the message, which says why, and what to do instead. */
export const refuse = (message: string) => new ServiceError("FAILED_PRECONDITION", message);

export interface ErrorBody {
  error: { code: number; status: ErrorStatus; message: string; details?: unknown };
}

export function toServiceError(error: unknown): ServiceError {
  if (error instanceof ServiceError) return error;
  console.error("[backend]", error);
  return new ServiceError("INTERNAL", "The backend failed; its output says why.");
}

export function errorBody({ httpCode, status, message, details }: ServiceError): ErrorBody {
  return { error: { code: httpCode, status, message, ...(details === undefined ? {} : { details }) } };
}
