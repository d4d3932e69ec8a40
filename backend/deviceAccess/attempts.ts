import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";

/**
 * Counts how often somebody guesses or sends something. A guess is counted before it is checked, in a change of its
 * own, so that the refusal that follows can't undo the count.
 */
const ATTEMPT_TABLE = "counted-attempts";

const GUESSES = {
  windowMs: 10 * 60_000,
  refusal: "Demasiados intentos. Espera diez minutos y vuelve a intentarlo.",
};

interface Attempts {
  count: number;
  /** The time at which the count ends. It begins with the first attempt. */
  until: string;
}

/** Returns how many attempts there were by now, with this one. Refuses when there were `limit` before it. */
export function countAttempt(draft: Draft, guesser: string, limit: number, { windowMs, refusal } = GUESSES): number {
  const known = draft.get<Attempts>(ATTEMPT_TABLE, guesser);
  const { count, until } = known ?? { count: 0, until: addTime(draft.now, windowMs) };
  if (count >= limit) throw new ServiceError("RESOURCE_EXHAUSTED", refusal);
  draft.set(ATTEMPT_TABLE, guesser, { count: count + 1 }, { until });
  return count + 1;
}

/** Takes back an attempt that wasn't a guess. The others go on counting. */
export function takeBackAttempt(draft: Draft, guesser: string): void {
  const known = draft.get<Attempts>(ATTEMPT_TABLE, guesser);
  if (known) draft.set(ATTEMPT_TABLE, guesser, { count: known.count - 1 }, { until: known.until });
}

/** Refuses somebody who has no attempts left, and counts none. */
export function requireAttemptsLeft(draft: Draft, guesser: string, limit: number): void {
  const { count = 0 } = draft.get<Attempts>(ATTEMPT_TABLE, guesser) ?? {};
  if (count >= limit) throw new ServiceError("RESOURCE_EXHAUSTED", GUESSES.refusal);
}

/** Ends the count for somebody who guessed right. */
export function forgetAttempts(draft: Draft, guesser: string): void {
  draft.delete(ATTEMPT_TABLE, guesser);
}
