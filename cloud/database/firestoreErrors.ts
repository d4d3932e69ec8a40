/** Google's numbers for errors that may pass by themselves: somebody else was quicker, or the answer was lost. */
const PASSING = {
  CANCELLED: 1,
  UNKNOWN: 2,
  DEADLINE_EXCEEDED: 4,
  NOT_FOUND: 5,
  ALREADY_EXISTS: 6,
  RESOURCE_EXHAUSTED: 8,
  FAILED_PRECONDITION: 9,
  ABORTED: 10,
  INTERNAL: 13,
  UNAVAILABLE: 14,
  UNAUTHENTICATED: 16,
};

/**
 * When a transaction is lost, only the first of its reads may say so. The others call the transaction expired, invalid
 * or closed.
 */
const LOST_TRANSACTION = /transaction has expired|invalid or closed/;

/**
 * Errors of a project that isn't set up yet. Their numbers are the same as for a row that has changed or doesn't exist.
 */
const UNPREPARED = /requires an index|database .*does not exist/;

export function isPassing(error: unknown): boolean {
  const { code, message = "" } = error as { code?: unknown; message?: string };
  if (typeof code !== "number" || UNPREPARED.test(message)) return false;
  return Object.values(PASSING).includes(code) || LOST_TRANSACTION.test(message);
}
