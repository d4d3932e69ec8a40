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
  /** What the first run has drawn: each later one draws the same. */
  drawn: Drawn[];
  decide(draft: Draft): unknown;
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

/** What a change has come to: it is told once the rows are kept. */
interface Outcome {
  tell(): void;
  /** For whoever has also set files. */
  tellFilesFailed(error: unknown): void;
}

interface Decided {
  outcomes: Outcome[];
  written: TableDraft;
}

/** What a transaction took. Reads and writes are billed. */
export interface Cost {
  /** Changes that it decided together. */
  changes: number;
  /** Ways to Firestore and back, besides the last one that commits. */
  trips: number;
  reads: number;
  writes: number;
}

export interface CloudSurroundings {
  files: CloudFiles;
  /** For whoever keeps a copy. */
  afterwards?(written: TableDraft): Promise<void>;
  /** For whoever counts. */
  note?(cost: Cost): void;
}

/** More wait for the next transaction. */
const MOST_TOGETHER = 50;
const MOST_RUNS = 100;
/** Google takes 10 MiB. */
const MOST_BYTES = 9_000_000;

/** Whoever called has given up by then. */
const LONGEST_TRY_MS = 45_000;
const FIRST_PAUSE_MS = 20;
const LONGEST_PAUSE_MS = 2_000;

/**
 * Runs the backend's synchronous changes on Firestore, each in a transaction:
 *
 * 1. The change runs over what is known. What nobody has read yet is guessed, and noted.
 * 2. A run that guessed doesn't count. All that it asked for is fetched at once, and it runs again.
 * 3. A run without a guess is the real one: what it set is written, and the transaction commits.
 *
 * Changes with the same queue that arrive while an earlier one is under way are decided together, one after the other, and written at
 * once: as the local backend does it with its disk.
 *
 * Where the answer to a commit is lost, its changes are decided once more, as when their callers send them again: each has a name by
 * which it counts once, and draws the ids that it has drawn before.
 */
export class CloudDatabase {
  private readonly memory = new RowMemory();
  private readonly queues = new Map<string, WaitingChange[]>();

  constructor(
    private readonly firestore: Firestore,
    private readonly surroundings: CloudSurroundings,
  ) {}

  /** Without a queue the change waits for nobody here. */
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
    // All that one step asks for goes together, such as what follows one write.
    await undefined;
    while (waiting.length > 0) await this.settle(waiting.splice(0, MOST_TOGETHER));
    // In the same step that found nothing waiting: a change that comes next begins anew.
    this.queues.delete(queue);
  }

  private async settle(group: readonly WaitingChange[]): Promise<void> {
    let decided: Decided;
    try {
      decided = await this.decideOnce(group);
    } catch (error) {
      // Firestore takes all or nothing: what it can't keep is one change's fault, and the others go without it.
      if (group.length > 1 && !isPassing(error)) for (const change of group) await this.settle([change]);
      else for (const { reject } of group) reject(isPassing(error) ? describeBusy(error) : error);
      return;
    }
    // The rows are kept: whatever fails from here on, nobody is decided again.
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

  /** Again where others were quicker, or Firestore didn't answer. */
  private async decideOnce(group: readonly WaitingChange[]): Promise<Decided> {
    const latest = Date.now() + LONGEST_TRY_MS;
    for (let pauseMs = FIRST_PAUSE_MS; ; pauseMs = Math.min(pauseMs * 2, LONGEST_PAUSE_MS)) {
      try {
        // Google's own next try would come after a second.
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

  /** One after the other, each over what those before it have set. Whoever refuses loses only its own. */
  private decideOver(rows: TransactionRows, group: readonly WaitingChange[], now: string): Decided {
    const written = new TableDraft(rows);
    const outcomes = group.map(({ drawn, decide, resolve, reject }): Outcome => {
      const chance = repeatDraws(drawn, now);
      const draft = new TableDraft(written, chance);
      try {
        // Some changes count in the money of the store that they open: see `storeMoney`.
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
