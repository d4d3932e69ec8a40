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

/** Hands out what an earlier run has drawn, in the same order, and then adds to it. */
export function repeatDraws(drawn: unknown[], now = new Date().toISOString()): Chance {
  let next = 0;
  const repeat = <Drawn>(drawOne: () => Drawn): Drawn => {
    const place = next++;
    if (place === drawn.length) drawn.push(drawOne());
    return drawn[place] as Drawn;
  };
  return {
    now,
    newId: () => repeat(randomUUID),
    draw: (byteCount) => repeat(() => randomBytes(byteCount)),
  };
}

/** For the rules that give short ids by themselves, which devices share: they draw from the same. */
export function drawWith<Result>(chance: Chance, run: () => Result): Result {
  return drawFrom(() => chance.draw(DRAWN_BYTES).readUIntBE(0, DRAWN_BYTES) / 256 ** DRAWN_BYTES, run);
}

const DRAWN_BYTES = 6;
