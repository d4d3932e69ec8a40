/** Google's numbers for what may pass by itself: somebody else was quicker, or the answer was lost. */
const CANCELLED = 1;
const UNKNOWN = 2;
const DEADLINE_EXCEEDED = 4;
const RESOURCE_EXHAUSTED = 8;
const ABORTED = 10;
const INTERNAL = 13;
const UNAVAILABLE = 14;
const UNAUTHENTICATED = 16;
const PASSING = [
  CANCELLED,
  UNKNOWN,
  DEADLINE_EXCEEDED,
  RESOURCE_EXHAUSTED,
  ABORTED,
  INTERNAL,
  UNAVAILABLE,
  UNAUTHENTICATED,
];

/** Of several reads of one transaction the first may find that it is lost. The others then call it expired, invalid or closed. */
const LOST_TRANSACTION = /transaction has expired|invalid or closed/;

export function isPassing(error: unknown): boolean {
  const { code, message = "" } = error as { code?: unknown; message?: string };
  return typeof code === "number" && (PASSING.includes(code) || LOST_TRANSACTION.test(message));
}
