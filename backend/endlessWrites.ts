import type { RowChange, RunChange } from "./draft";

/** The longest chain of writes that may follow from one another. */
const MOST_ROUNDS = 8;

/**
 * Finds followers that react to their own writes, or to one another's, and never come to rest. On a Firebase project
 * each round would be paid for, day and night. A chain that gets too long ends here, and the test in which it happened
 * fails.
 */
export class RoundCounter {
  private readonly rounds = new Map<string, number>();

  /**
   * Returns how many followers had to write, one after the other, before this change came about. Undefined when the
   * chain has to end.
   */
  take({ table, key }: RowChange): number | undefined {
    const place = namePlace(table, key);
    const round = this.rounds.get(place) ?? 0;
    this.rounds.delete(place);
    if (round < MOST_ROUNDS) return round;
    const error = new Error(`What follows a write at ${table} ${key} follows itself, and would never end.`);
    // Nobody awaits this work, so the error is thrown outside of it, where the test run notices it.
    queueMicrotask(() => {
      throw error;
    });
    return undefined;
  }

  /** Wraps `change` for a follower that reacts to a write of this round: what it writes belongs to the next round. */
  countOn(change: RunChange, round: number): RunChange {
    return (decide) =>
      change((draft) => {
        const result = decide(draft);
        for (const [table, rows] of draft.changed) {
          // Deletions aren't counted: deleting a row that doesn't exist isn't reported to anybody.
          for (const [key, row] of rows) if (row) this.rounds.set(namePlace(table, key), round + 1);
        }
        return result;
      });
  }
}

const namePlace = (table: string, key: string) => `${table}\n${key}`;
