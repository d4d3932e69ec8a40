import type { RowChange, RunChange } from "./draft";

/** No write brings about more than a few others, one after the other. */
const MOST_ROUNDS = 8;

/**
 * Finds followers that follow their own writes, or one another's, and never come to rest: on a Firebase project each round is paid for,
 * day and night. What has gone round too often ends there, and so does the test in which it happened.
 */
export class RoundCounter {
  private readonly rounds = new Map<string, number>();

  /** How many followers had to write before this came about; undefined where it has to end. */
  take({ table, key }: RowChange): number | undefined {
    const place = namePlace(table, key);
    const round = this.rounds.get(place) ?? 0;
    this.rounds.delete(place);
    if (round < MOST_ROUNDS) return round;
    const error = new Error(`What follows a write at ${table} ${key} follows itself, and would never end.`);
    // Nobody waits for it who could hear of it.
    queueMicrotask(() => {
      throw error;
    });
    return undefined;
  }

  /** For whoever follows what came about in this round. */
  countOn(change: RunChange, round: number): RunChange {
    return (decide) =>
      change((draft) => {
        const result = decide(draft);
        for (const [table, rows] of draft.changed) {
          // To delete what isn't there tells nobody of it.
          for (const [key, row] of rows) if (row) this.rounds.set(namePlace(table, key), round + 1);
        }
        return result;
      });
  }
}

const namePlace = (table: string, key: string) => `${table}\n${key}`;
