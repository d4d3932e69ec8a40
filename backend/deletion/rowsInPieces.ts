import { mapWithConcurrency } from "../../src/core/runtime/mapWithConcurrency";
import type { Draft, RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { RunStep } from "../functionCall";
import type { Wanted } from "../rowFields";

/** As a step of the function that was called. */
export const changeBy =
  (step: RunStep): RunChange =>
  (decide) =>
    step((call) => decide(call.draft));

/** Clients wait for an answer for 70 seconds. */
const CALL_LIMIT_MS = 45_000;

/** The same while somebody waits. Their device asks again for what takes longer, and a schedule sees to what nobody asks for. */
export function changeWhileAwaited(step: RunStep, reason: UnfinishedReason): RunChange {
  const end = Date.now() + CALL_LIMIT_MS;
  return async (decide) => {
    if (Date.now() > end) throw refuseUnfinished(reason, { goesOn: true });
    return changeBy(step)(decide);
  };
}

/** Known to the screens, which say it in their own words. */
type UnfinishedReason = "store_deletion_in_progress" | "account_restoration_in_progress";

export const refuseUnfinished = (reason: UnfinishedReason, details: { goesOn?: boolean } = {}): ServiceError =>
  new ServiceError("ABORTED", "Esta cuenta todavía se está moviendo. Inténtalo de nuevo en un momento.", {
    ...details,
    reason,
  });

export interface RowSearch {
  table: string;
  wanted?: Wanted;
  /** How the keys begin. */
  prefix?: string;
  /** The last one that somebody has gone through before. */
  after?: string;
  /** Of one change, which reads others for each. */
  mostRows?: number;
  /** Of the files that one change moves. */
  mostFileBytes?: number;
}

const MOST_ROWS = 400;
/** Firestore takes ten million in one change. */
const MOST_BYTES = 4_000_000;
/** Files lie elsewhere. The local backend has those of a change in its memory. */
const MOST_FILE_BYTES = 50_000_000;

/** Goes through any number of rows, in changes that each take as many as Firestore can. Gives what `use` gave for each. */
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

/** Firestore counts what its indexes hold as well, which nobody here can tell beforehand. */
const isTooMuch = ({ code, status }: { code?: unknown; status?: unknown }): boolean =>
  code === INVALID_ARGUMENT || status === "INVALID_ARGUMENT";
const INVALID_ARGUMENT = 3;

/** Those that find anything. One change asks for all: most of what an account can have is empty. */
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

/** One that goes wrong, or takes long, keeps no other waiting. */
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

/** Somebody else has done the whole work meanwhile, or began it anew: what lies there now isn't for this one. */
class DoneElsewhere extends Error {}

/** Several can go through the same rows at once, after an answer was lost. Nobody goes on once one of them has come to the end. */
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

/** At least one. */
function takeBytes<Row extends object>(rows: [string, Row][], mostFileBytes: number): [string, Row][] {
  let [left, leftOfFiles] = [MOST_BYTES, mostFileBytes];
  const end = rows.findIndex(([, row], place) => {
    left -= Buffer.byteLength(JSON.stringify(row));
    leftOfFiles -= Number((row as { size?: unknown }).size) || 0;
    return Math.min(left, leftOfFiles) < 0 && place > 0;
  });
  return end < 0 ? rows : rows.slice(0, end);
}
