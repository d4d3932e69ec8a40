/** Google's numbers for what may pass by itself: somebody else was quicker, or the answer was lost. */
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

/** Of several reads of one transaction the first may find that it is lost. The others then call it expired, invalid or closed. */
const LOST_TRANSACTION = /transaction has expired|invalid or closed/;

/** A project that isn't set up yet: the numbers are those of a row that isn't the same any more, or isn't there. */
const UNPREPARED = /requires an index|database .*does not exist/;

export function isPassing(error: unknown): boolean {
  const { code, message = "" } = error as { code?: unknown; message?: string };
  if (typeof code !== "number" || UNPREPARED.test(message)) return false;
  return Object.values(PASSING).includes(code) || LOST_TRANSACTION.test(message);
}
