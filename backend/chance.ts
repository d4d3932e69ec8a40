import { randomBytes, randomUUID } from "node:crypto";
import { drawFrom } from "../src/core/rules/codes";

/**
 * Everything that is different each time somebody acts: ids, secrets and the time. A change that runs again gets the
 * same values once more.
 */
export interface Chance {
  /** When the change runs, as an ISO text. */
  readonly now: string;
  newId(): string;
  /** Returns random bytes that nobody can guess. */
  draw(byteCount: number): Buffer;
}

/** Returns the ISO time that is so many milliseconds after the given one. */
export function addTime(time: string, milliseconds: number): string {
  return new Date(Date.parse(time) + milliseconds).toISOString();
}

export function drawAnew(): Chance {
  return repeatDraws([]);
}

/**
 * Hands out again what an earlier run has drawn, and records what is drawn beyond that. Ids and bytes of each length
 * are repeated separately, since a run that saw less data may have drawn them in another order.
 */
export function repeatDraws(drawn: Drawn[], now = new Date().toISOString()): Chance {
  const left = [...drawn];
  const repeat = <Kind extends Drawn>(isWanted: (one: Drawn) => boolean, drawOne: () => Kind): Kind => {
    const place = left.findIndex(isWanted);
    if (place >= 0) return left.splice(place, 1)[0] as Kind;
    const one = drawOne();
    drawn.push(one);
    return one;
  };
  return {
    now,
    newId: () => repeat<string>((one) => typeof one === "string", randomUUID),
    draw: (byteCount) =>
      repeat(
        (one) => typeof one !== "string" && one.length === byteCount,
        () => randomBytes(byteCount),
      ),
  };
}

/** An id, or bytes. */
export type Drawn = string | Buffer;

/**
 * Runs rules that make short ids by themselves, because devices use them too. Their random numbers then come from
 * `chance` as well.
 */
export function drawWith<Result>(chance: Chance, run: () => Result): Result {
  return drawFrom(() => chance.draw(DRAWN_BYTES).readUIntBE(0, DRAWN_BYTES) / 256 ** DRAWN_BYTES, run);
}

const DRAWN_BYTES = 6;
