import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";

/**
 * How often somebody may guess, or send. A guess is counted before it is judged, in a change of its own: the refusal that
 * follows must not undo the count.
 */
const ATTEMPT_TABLE = "counted-attempts";

const GUESSES = {
  windowMs: 10 * 60_000,
  refusal: "Demasiados intentos. Espera diez minutos y vuelve a intentarlo.",
};

interface Attempts {
  count: number;
  /** They count so long, from the first one on. */
  until: string;
}

export function countAttempt(draft: Draft, guesser: string, limit: number, { windowMs, refusal } = GUESSES): void {
  const known = draft.get<Attempts>(ATTEMPT_TABLE, guesser);
  const { count, until } = known ?? { count: 0, until: addTime(draft.now, windowMs) };
  if (count >= limit) throw new ServiceError("RESOURCE_EXHAUSTED", refusal);
  draft.set(ATTEMPT_TABLE, guesser, { count: count + 1 }, { until });
}

/** Who got it right starts afresh. */
export function forgetAttempts(draft: Draft, guesser: string): void {
  draft.delete(ATTEMPT_TABLE, guesser);
}
