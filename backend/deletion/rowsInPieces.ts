import { mapWithConcurrency } from "../../src/core/runtime/mapWithConcurrency";
import type { Draft, RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { RunStep } from "../functionCall";
import type { Wanted } from "../rowFields";

/** Runs each change as a step of the function that was called. */
export const changeBy =
  (step: RunStep): RunChange =>
  (decide) =>
    step((call) => decide(call.draft));

/** How long one call may work. Clients wait 70 seconds for an answer. */
const CALL_LIMIT_MS = 45_000;

/**
 * Does the same while somebody waits for the answer. Work that takes longer goes on when their device asks again, or by
 * a schedule if nobody does.
 */
export function changeWhileAwaited(step: RunStep, reason: UnfinishedReason): RunChange {
  const end = Date.now() + CALL_LIMIT_MS;
  return async (decide) => {
    if (Date.now() > end) throw refuseUnfinished(reason, { goesOn: true });
    return changeBy(step)(decide);
  };
}

/** The screens know these reasons, and have their own words for them. */
type UnfinishedReason = "store_deletion_in_progress" | "account_restoration_in_progress";

export const refuseUnfinished = (reason: UnfinishedReason, details: { goesOn?: boolean } = {}): ServiceError =>
  new ServiceError("ABORTED", "Esta cuenta todavía se está moviendo. Inténtalo de nuevo en un momento.", {
    ...details,
    reason,
  });

export interface RowSearch {
  table: string;
  wanted?: Wanted;
  /** The beginning of the keys to search for. */
  prefix?: string;
  /** The last key that an earlier search has gone through. */
  after?: string;
  /** The most rows in one change. Fewer when the change reads other rows for each of them. */
  mostRows?: number;
  /** The most bytes in files that one change moves. */
  mostFileBytes?: number;
}

const MOST_ROWS = 400;
/** The most bytes of rows in one change. Firestore takes ten million. */
const MOST_BYTES = 4_000_000;
/** The most bytes of files in one change. Firestore doesn't store them, but the local backend holds them in memory. */
const MOST_FILE_BYTES = 50_000_000;

/**
 * Goes through any number of rows, in changes that each take as many as Firestore can. Returns what `use` returned for
 * each row.
 */
export async function goThroughRows<Row extends object, Result>(
  change: RunChange,
  { table, wanted = {}, prefix = "", mostRows = MOST_ROWS, mostFileBytes = MOST_FILE_BYTES, ...begin }: RowSearch,
  use: (draft: Draft, key: string, row: Row) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  let limit = mostRows;
  let after: string | undefined = begin.after || prefix;
  while (after !== undefined) {
    const last: string = after;
    const piece = await change((draft) => {
      const found = draft.findPage<Row>(table, wanted, { limit, after: { key: last } });
      const page = found.filter(([key]) => key.startsWith(prefix));
      const rows = takeBytes(page, mostFileBytes);
      const isEnd = page.length < limit && rows.length === page.length;
      return { used: rows.map(([key, row]) => use(draft, key, row)), next: isEnd ? undefined : rows.at(-1)?.[0] };
    }).catch((error) => {
      if (limit === 1 || !isTooMuch(error)) throw error;
    });
    if (piece) {
      results.push(...piece.used);
      after = piece.next;
    } else limit = Math.floor(limit / 2);
  }
  return results;
}

/**
 * Returns whether a change was too large. Firestore also counts what its indexes hold, which can't be known beforehand.
 */
const isTooMuch = ({ code, status }: { code?: unknown; status?: unknown }): boolean =>
  code === INVALID_ARGUMENT || status === "INVALID_ARGUMENT";
const INVALID_ARGUMENT = 3;

/**
 * Returns the searches that find anything. One change tries them all, since most of what an account can have is empty.
 */
export const findFilled = <Search extends RowSearch>(
  change: RunChange,
  searches: readonly Search[],
): Promise<Search[]> =>
  change((draft) =>
    searches.filter(({ table, wanted = {}, prefix = "" }) =>
      draft.findPage(table, wanted, { limit: 1, after: { key: prefix } }).some(([key]) => key.startsWith(prefix)),
    ),
  );

const ITEMS_AT_ONCE = 5;

/** Works on several items at a time. One that fails or takes long doesn't keep the others waiting. */
export async function workOnEach<Item>(
  items: Iterable<Item>,
  signal: AbortSignal,
  work: (item: Item) => Promise<unknown>,
): Promise<void> {
  const workInPeace = (item: Item) =>
    work(item).catch((error) => {
      if (!signal.aborted) console.error(error);
    });
  await mapWithConcurrency([...items], workInPeace, ITEMS_AT_ONCE);
}

/**
 * Thrown when somebody else has finished the work meanwhile, or has begun it again. What is there now must not be
 * touched.
 */
class DoneElsewhere extends Error {}

/**
 * Does work that several calls may be doing at once, after an answer was lost. As soon as one of them has finished it,
 * the others stop.
 */
export async function workWhile(
  change: RunChange,
  isUnfinished: (draft: Draft) => boolean,
  work: (change: RunChange) => Promise<void>,
): Promise<void> {
  const changeUnfinished: RunChange = (decide) =>
    change((draft) => {
      if (!isUnfinished(draft)) throw new DoneElsewhere();
      return decide(draft);
    });
  await work(changeUnfinished).catch((error) => {
    if (!(error instanceof DoneElsewhere)) throw error;
  });
}

/** Returns the rows that fit into one change, but at least one. */
function takeBytes<Row extends object>(rows: [string, Row][], mostFileBytes: number): [string, Row][] {
  let [left, leftOfFiles] = [MOST_BYTES, mostFileBytes];
  const end = rows.findIndex(([, row], place) => {
    left -= Buffer.byteLength(JSON.stringify(row));
    leftOfFiles -= Number((row as { size?: unknown }).size) || 0;
    return Math.min(left, leftOfFiles) < 0 && place > 0;
  });
  return end < 0 ? rows : rows.slice(0, end);
}
