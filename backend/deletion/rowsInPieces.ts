import type { Draft, RunChange } from "../draft";
import type { RunStep } from "../functionCall";
import type { Wanted } from "../rowFields";

/** As a step of the function that was called. */
export const changeBy =
  (step: RunStep): RunChange =>
  (decide) =>
    step((call) => decide(call.draft));

export interface RowSearch {
  table: string;
  wanted?: Wanted;
  /** How the keys begin. */
  prefix?: string;
  /** Of one change, which reads others for each. */
  mostRows?: number;
}

const MOST_ROWS = 400;
/** Firestore takes ten million in one change. */
const MOST_BYTES = 4_000_000;

/** Goes through any number of rows, in changes that each take as many as Firestore can. Gives what `use` gave for each. */
export async function goThroughRows<Row extends object, Result>(
  change: RunChange,
  { table, wanted = {}, prefix = "", mostRows = MOST_ROWS }: RowSearch,
  use: (draft: Draft, key: string, row: Row) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  let after: string | undefined = prefix;
  while (after !== undefined) {
    const last: string = after;
    const piece = await change((draft) => {
      const found = draft.findPage<Row>(table, wanted, { limit: mostRows, after: { key: last } });
      const page = found.filter(([key]) => key.startsWith(prefix));
      const rows = takeBytes(page);
      const isEnd = page.length < mostRows && rows.length === page.length;
      return { used: rows.map(([key, row]) => use(draft, key, row)), next: isEnd ? undefined : rows.at(-1)?.[0] };
    });
    results.push(...piece.used);
    after = piece.next;
  }
  return results;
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
function takeBytes<Row extends object>(rows: [string, Row][]): [string, Row][] {
  let left = MOST_BYTES;
  const end = rows.findIndex(([, row], place) => {
    // A file's bytes go with its row.
    left -= Buffer.byteLength(JSON.stringify(row)) + (Number((row as { size?: unknown }).size) || 0);
    return left < 0 && place > 0;
  });
  return end < 0 ? rows : rows.slice(0, end);
}
