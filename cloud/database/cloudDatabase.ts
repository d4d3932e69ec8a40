import type { Firestore, Transaction } from "firebase-admin/firestore";
import { type Drawn, drawWith, repeatDraws } from "../../backend/chance";
import { type Draft, TableDraft } from "../../backend/draft";
import { CLOCK_TABLE } from "../../backend/firestore/documents";
import { inCurrency } from "../../src/core/rules/money";
import type { CloudFiles } from "./cloudFiles";
import { writeRow } from "./places";
import { RowMemory } from "./rowMemory";
import { TransactionRows } from "./transactionRows";

interface WaitingChange {
  /** What the first run has drawn: each later one draws the same. */
  drawn: Drawn[];
  now: string;
  decide(draft: Draft): unknown;
  resolve(result: unknown): void;
  reject(error: unknown): void;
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
const MOST_ATTEMPTS = 20;

/**
 * Runs the backend's synchronous changes on Firestore, each in a transaction:
 *
 * 1. The change runs over what is known. What nobody has read yet is guessed, and noted.
 * 2. A run that guessed doesn't count. All that it asked for is fetched at once, and it runs again.
 * 3. A run without a guess is the real one: what it set is written, and the transaction commits.
 *
 * Changes with the same queue that arrive while an earlier one is under way are decided together, one after the other, and written at
 * once: as the local backend does it with its disk.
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
      const now = new Date().toISOString();
      const change = { drawn: [], now, decide, resolve: resolve as (result: unknown) => void, reject };
      const waiting = queue === undefined ? undefined : this.queues.get(queue);
      if (waiting) waiting.push(change);
      else void this.work(queue, [change]);
    });
  }

  private async work(queue: string | undefined, waiting: WaitingChange[]): Promise<void> {
    if (queue === undefined) return this.settle(waiting);
    this.queues.set(queue, waiting);
    // All that one step asks for goes together, such as what follows one write.
    await undefined;
    while (waiting.length > 0) await this.settle(waiting.splice(0, MOST_TOGETHER));
    // In the same step that found nothing waiting: a change that comes next begins anew.
    this.queues.delete(queue);
  }

  private async settle(group: readonly WaitingChange[]): Promise<void> {
    const rejectAll = (error: unknown) => {
      for (const { reject } of group) reject(error);
    };
    const decided = await this.firestore
      .runTransaction((transaction) => this.decideTogether(transaction, group), { maxAttempts: MOST_ATTEMPTS })
      .catch(async (error) => {
        // Firestore takes all or nothing: what it can't keep is one change's fault, and the others go without it.
        if (group.length > 1 && isUnkeepable(error)) for (const change of group) await this.settle([change]);
        else rejectAll(error);
      });
    if (!decided) return;
    // The rows are kept: whatever goes wrong from here on, nobody decides the same once more.
    try {
      await this.surroundings.files.keep(decided.written);
      await this.surroundings.afterwards?.(decided.written);
      for (const answer of decided.answers) answer();
    } catch (error) {
      rejectAll(error);
    }
  }

  private async decideTogether(transaction: Transaction, group: readonly WaitingChange[]) {
    const rows = new TransactionRows(this.firestore, transaction, this.memory, this.surroundings.files);
    for (let trips = 0; trips < MOST_RUNS; trips++) {
      const { answers, written } = decideOver(rows, group);
      const guessed = rows.takeGuessed();
      if (guessed.length === 0) {
        const writes = this.write(transaction, rows, written);
        this.surroundings.note?.({ changes: group.length, trips, reads: rows.reads, writes });
        return { answers, written };
      }
      await rows.fetch(guessed).catch(beginAnew);
    }
    throw new Error("A function looks for something else each time that it runs.");
  }

  private write(transaction: Transaction, rows: TransactionRows, { changed }: TableDraft): number {
    let writes = 0;
    for (const [table, changedRows] of changed) {
      if (table === CLOCK_TABLE || this.surroundings.files.has(table)) continue;
      for (const [key, after] of changedRows) {
        const before = rows.peek(table, key);
        if (before === after && rows.hasRead(table, key)) continue;
        writes += writeRow(this.firestore, transaction, { table, key, before, after });
        this.memory.set({ table, key }, after);
      }
    }
    return writes;
  }
}

/** One after the other, each over what those before it have set. Whoever refuses loses only its own. */
function decideOver(rows: TransactionRows, group: readonly WaitingChange[]) {
  const written = new TableDraft(rows);
  const answers = group.map(({ drawn, now, decide, resolve, reject }) => {
    const chance = repeatDraws(drawn, now);
    const draft = new TableDraft(written, chance);
    try {
      // Some changes count in the money of the store that they open: see `storeMoney`.
      const result = inCurrency(undefined, () => drawWith(chance, () => decide(draft)));
      draft.moveTo(written);
      return () => resolve(result);
    } catch (error) {
      return () => reject(error);
    }
  });
  return { answers, written };
}

/** One of several reads noticed that others were quicker; the rest is then answered with an error that nobody repeats. */
function beginAnew(error: Error): never {
  if (/invalid or closed/.test(error.message)) Object.assign(error, { code: ABORTED });
  throw error;
}

/** Refused before anything was written, or for what stands in it. */
const isUnkeepable = (error: unknown) => [undefined, INVALID_ARGUMENT].includes((error as { code?: number }).code);

const INVALID_ARGUMENT = 3;
const ABORTED = 10;
