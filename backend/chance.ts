import { randomBytes, randomUUID } from "node:crypto";
import { drawFrom } from "../src/core/rules/codes";

/** What is different each time that somebody acts: ids, secrets and the time. A change that runs again draws the same once more. */
export interface Chance {
  /** When the change runs, as an ISO text. */
  readonly now: string;
  newId(): string;
  /** Bytes that nobody guesses. */
  draw(byteCount: number): Buffer;
}

/** The ISO time so many milliseconds after another one. */
export function addTime(time: string, milliseconds: number): string {
  return new Date(Date.parse(time) + milliseconds).toISOString();
}

export function drawAnew(): Chance {
  return repeatDraws([]);
}

/**
 * Hands out what an earlier run has drawn, and then adds to it. Ids and each length of bytes have an order of their own: a run that
 * knew less may have drawn other things first.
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

/** For the rules that give short ids by themselves, which devices share: they draw from the same. */
export function drawWith<Result>(chance: Chance, run: () => Result): Result {
  return drawFrom(() => chance.draw(DRAWN_BYTES).readUIntBE(0, DRAWN_BYTES) / 256 ** DRAWN_BYTES, run);
}

const DRAWN_BYTES = 6;
