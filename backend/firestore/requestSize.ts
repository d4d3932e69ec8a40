import { ServiceError } from "../errors";

/**
 * Firestore's limit for a request, or for one message of a stream. It counts the bytes as they are sent, which are
 * several times those of the plain records.
 */
export const MAX_REQUEST_BYTES = 10 * 1024 * 1024;

export function requireRequestSize(bytes: number): void {
  if (bytes <= MAX_REQUEST_BYTES) return;
  throw new ServiceError("INVALID_ARGUMENT", `The request has ${bytes} bytes, more than ${MAX_REQUEST_BYTES}.`);
}
