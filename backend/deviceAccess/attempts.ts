import type { Draft } from "../database";
import { ServiceError } from "../errors";

/**
 * How often somebody may guess. An attempt is counted before it is judged, in a change of its own: the refusal that
 * follows must not undo the count.
 */
const ATTEMPT_TABLE = "attempts";
const WINDOW_MS = 10 * 60_000;

interface Attempts {
  count: number;
  since: number;
}

export function countAttempt(draft: Draft, guesser: string, limit: number): void {
  const now = Date.now();
  for (const [key, { since }] of [...draft.rows<Attempts>(ATTEMPT_TABLE)]) {
    if (since + WINDOW_MS <= now) draft.delete(ATTEMPT_TABLE, key);
  }
  const { count, since } = draft.get<Attempts>(ATTEMPT_TABLE, guesser) ?? { count: 0, since: now };
  if (count >= limit) {
    throw new ServiceError("RESOURCE_EXHAUSTED", "Demasiados intentos. Espera diez minutos y vuelve a intentarlo.");
  }
  draft.set(ATTEMPT_TABLE, guesser, { count: count + 1, since });
}

/** Who got it right starts afresh. */
export function forgetAttempts(draft: Draft, guesser: string): void {
  draft.delete(ATTEMPT_TABLE, guesser);
}
