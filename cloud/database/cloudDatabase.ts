import { setTimeout as pause } from "node:timers/promises";
import type { Firestore, Transaction } from "firebase-admin/firestore";
import { type Drawn, drawWith, repeatDraws } from "../../backend/chance";
import { type Draft, TableDraft } from "../../backend/draft";
import { ServiceError } from "../../backend/errors";
import { CLOCK_TABLE } from "../../backend/firestore/documents";
import { inCurrency } from "../../src/core/rules/money";
import type { CloudFiles } from "./cloudFiles";
import { isPassing } from "./firestoreErrors";
import { type PlannedWrite, planWrite } from "./places";
import { nameSearch, RowMemory } from "./rowMemory";
import { TransactionRows } from "./transactionRows";

interface WaitingChange {
  /** What the first run has drawn. Each later run draws the same. */
  drawn: Drawn[];
  decide(draft: Draft): unknown;
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

/** The result of a change. Its caller is told once the rows are saved. */
interface Outcome {
  tell(): void;
  /** Called instead of `tell` if files couldn't be saved. It rejects only changes that have set files. */
  tellFilesFailed(error: unknown): void;
}

interface Decided {
  outcomes: Outcome[];
  written: TableDraft;
}

/** What a transaction has cost. Reads and writes are billed. */
export interface Cost {
  /** The number of changes that were decided together. */
  changes: number;
  /** How often it went to Firestore and back, not counting the last time, which commits. */
  trips: number;
  reads: number;
  writes: number;
}

export interface CloudSurroundings {
  files: CloudFiles;
  /** Called after each change, for those who keep a copy. */
  afterwards?(written: TableDraft): Promise<void>;
  /** Called with the cost of each transaction, for those who count it. */
  note?(cost: Cost): void;
}

/** The most changes that are decided together. Further ones wait for the next transaction. */
const MOST_TOGETHER = 50;
const MOST_RUNS = 100;
/** The most bytes of a transaction. Google takes 10 MiB. */
const MOST_BYTES = 9_000_000;

/** How long a change is tried. Whoever called has given up by then. */
const LONGEST_TRY_MS = 45_000;
const FIRST_PAUSE_MS = 20;
const LONGEST_PAUSE_MS = 2_000;

/**
 * Runs the backend's synchronous changes on Firestore, each in a transaction:
 *
 * 1. The change runs with the rows that are known. Rows that haven't been read yet are guessed, and noted.
 * 2. A run that had to guess doesn't count. Everything that it asked for is fetched at once, and the change runs again.
 * 3. A run without a guess is the real one: what it has set is written, and the transaction commits.
 *
 * Changes with the same queue that arrive while an earlier one is under way are decided together, one after the other,
 * and written at once. The local backend does the same with its disk.
 *
 * If the answer to a commit is lost, its changes are decided once more, as if their callers had sent them again. That
 * does no harm: each change has a name by which it counts once, and draws the same ids as before.
 */
export class CloudDatabase {
  private readonly memory = new RowMemory();
  private readonly queues = new Map<string, WaitingChange[]>();

  constructor(
    private readonly firestore: Firestore,
    private readonly surroundings: CloudSurroundings,
  ) {}

  /** Runs a change. Without a queue, it waits for no other change on this instance. */
  change<Result>(decide: (draft: Draft) => Result, queue?: string): Promise<Result> {
    return new Promise((resolve, reject) => {
      const change = { drawn: [], decide, resolve: resolve as (result: unknown) => void, reject };
      const waiting = queue ? this.queues.get(queue) : undefined;
      if (waiting) waiting.push(change);
      else void this.work(queue, [change]);
    });
  }

  private async work(queue: string | undefined, waiting: WaitingChange[]): Promise<void> {
    if (!queue) return this.settle(waiting);
    this.queues.set(queue, waiting);
    // Waits for everything that one step asks for, such as what follows one write, so that it goes together.
    await undefined;
    while (waiting.length > 0) await this.settle(waiting.splice(0, MOST_TOGETHER));
    // This happens in the same step that found nothing waiting, so that the next change begins a new queue.
    this.queues.delete(queue);
  }

  private async settle(group: readonly WaitingChange[]): Promise<void> {
    let decided: Decided;
    try {
      decided = await this.decideOnce(group);
    } catch (error) {
      // Firestore accepts all changes of a group or none. What it can't store is the fault of one change, so each is
      // tried by itself.
      if (group.length > 1 && !isPassing(error)) for (const change of group) await this.settle([change]);
      else for (const { reject } of group) reject(isPassing(error) ? describeBusy(error) : error);
      return;
    }
    // The rows are saved now. Whatever fails from here on, no change is decided again.
    const { outcomes, written } = decided;
    try {
      for (const [table, rows] of written.changed) for (const [key, row] of rows) this.memory.set({ table, key }, row);
      await this.surroundings.files.keep(written);
      await this.surroundings.afterwards?.(written);
      for (const { tell } of outcomes) tell();
    } catch (error) {
      console.error("What a change has set is kept, but for its files:", error);
      for (const { tellFilesFailed } of outcomes) tellFilesFailed(error);
    }
  }

  /** Decides a group of changes. Tries again when others were quicker, or when Firestore didn't answer. */
  private async decideOnce(group: readonly WaitingChange[]): Promise<Decided> {
    const latest = Date.now() + LONGEST_TRY_MS;
    for (let pauseMs = FIRST_PAUSE_MS; ; pauseMs = Math.min(pauseMs * 2, LONGEST_PAUSE_MS)) {
      try {
        // Google's library would wait for a second before it tries again.
        const run = (transaction: Transaction) => this.decideTogether(transaction, group);
        return await this.firestore.runTransaction(run, { maxAttempts: 1 });
      } catch (error) {
        if (!isPassing(error) || Date.now() > latest) throw error;
        await pause(Math.random() * pauseMs);
      }
    }
  }

  private async decideTogether(transaction: Transaction, group: readonly WaitingChange[]): Promise<Decided> {
    const now = new Date().toISOString();
    const rows = new TransactionRows(this.firestore, transaction, this.memory, this.surroundings.files);
    for (let trips = 0; trips < MOST_RUNS; trips++) {
      const { outcomes, written } = this.decideOver(rows, group, now);
      const guessed = rows.takeGuessed();
      if (guessed.length > 0) {
        await rows.fetch(guessed, written.changed);
        continue;
      }
      const writes = this.planWrites(rows, written);
      const unsure = rows.listUnsure((search) => writes.has(nameSearch(search)));
      if (unsure.length > 0) {
        await rows.fetch(unsure);
        continue;
      }
      for (const { run } of writes.values()) run(transaction);
      this.surroundings.note?.({ changes: group.length, trips, reads: rows.reads, writes: writes.size });
      return { outcomes, written };
    }
    throw new Error("A function looks for something else each time that it runs.");
  }

  /**
   * Runs the changes one after the other, each with what the earlier ones have set. A change that is refused loses only
   * what it has set itself.
   */
  private decideOver(rows: TransactionRows, group: readonly WaitingChange[], now: string): Decided {
    const written = new TableDraft(rows);
    const outcomes = group.map(({ drawn, decide, resolve, reject }): Outcome => {
      const chance = repeatDraws(drawn, now);
      const draft = new TableDraft(written, chance);
      try {
        // Some changes count in the currency of the store that they open: see `storeMoney`.
        const result = inCurrency(undefined, () => drawWith(chance, () => decide(draft)));
        draft.moveTo(written);
        const tell = () => resolve(result);
        return { tell, tellFilesFailed: this.hasFiles(draft) ? reject : tell };
      } catch (error) {
        const refuse = () => reject(error);
        return { tell: refuse, tellFilesFailed: refuse };
      }
    });
    return { outcomes, written };
  }

  private planWrites(rows: TransactionRows, { changed }: TableDraft): Map<string, PlannedWrite> {
    const writes = new Map<string, PlannedWrite>();
    let bytes = 0;
    for (const [table, changedRows] of changed) {
      if (table === CLOCK_TABLE || this.surroundings.files.has(table)) continue;
      for (const [key, after] of changedRows) {
        const [before, version] = [rows.peek(table, key), rows.versionOf(table, key)];
        if (before === after && rows.hasRead(table, key)) continue;
        const write = planWrite(this.firestore, { table, key, before, after, version });
        if (!write) continue;
        writes.set(nameSearch({ table, key }), write);
        bytes += write.bytes;
      }
    }
    if (bytes > MOST_BYTES)
      throw new ServiceError("INVALID_ARGUMENT", "Esto es demasiado grande para guardarlo de una vez.");
    return writes;
  }

  private hasFiles({ changed, changedBytes }: TableDraft): boolean {
    return changedBytes.size > 0 || [...changed.keys()].some((table) => this.surroundings.files.has(table));
  }
}

function describeBusy(cause: unknown): ServiceError {
  console.error("Firestore didn't keep a change in time:", (cause as Error).message);
  return new ServiceError("UNAVAILABLE", "La nube está muy ocupada. Intenta de nuevo en un momento.");
}
