import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";

/**
 * How often somebody may guess. An attempt is counted before it is judged, in a change of its own: the refusal that
 * follows must not undo the count.
 */
const ATTEMPT_TABLE = "counted-attempts";
const WINDOW_MS = 10 * 60_000;

interface Attempts {
  count: number;
  /** They count so long, from the first one on. */
  until: string;
}

export function countAttempt(draft: Draft, guesser: string, limit: number): void {
  const known = draft.get<Attempts>(ATTEMPT_TABLE, guesser);
  const { count, until } = known ?? { count: 0, until: addTime(draft.now, WINDOW_MS) };
  if (count >= limit) {
    throw new ServiceError("RESOURCE_EXHAUSTED", "Demasiados intentos. Espera diez minutos y vuelve a intentarlo.");
  }
  draft.set(ATTEMPT_TABLE, guesser, { count: count + 1 }, { until });
}

/** Who got it right starts afresh. */
export function forgetAttempts(draft: Draft, guesser: string): void {
  draft.delete(ATTEMPT_TABLE, guesser);
}
