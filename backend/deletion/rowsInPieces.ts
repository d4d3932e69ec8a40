import type { Draft } from "../draft";
import type { Wanted } from "../rowFields";

/** One change of the data, which is kept when it returns. */
export type RunChange = <Result>(decide: (draft: Draft) => Result) => Promise<Result>;

export interface RowSearch {
  table: string;
  wanted?: Wanted;
  /** How the keys begin. */
  prefix?: string;
}

const MOST_ROWS = 400;
/** Firestore takes ten million in one change. */
const MOST_BYTES = 4_000_000;

/** Goes through any number of rows, in changes that each take as many as Firestore can. Gives what `use` gave for each. */
export async function goThroughRows<Row extends object, Result>(
  change: RunChange,
  { table, wanted = {}, prefix = "" }: RowSearch,
  use: (draft: Draft, key: string, row: Row) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  let after: string | undefined = prefix;
  while (after !== undefined) {
    const last: string = after;
    const piece = await change((draft) => {
      const found = draft.findPage<Row>(table, wanted, { limit: MOST_ROWS, after: { key: last } });
      const page = found.filter(([key]) => key.startsWith(prefix));
      const rows = takeBytes(page);
      const isEnd = page.length < MOST_ROWS && rows.length === page.length;
      return { used: rows.map(([key, row]) => use(draft, key, row)), next: isEnd ? undefined : rows.at(-1)?.[0] };
    });
    results.push(...piece.used);
    after = piece.next;
  }
  return results;
}

/** At least one. */
function takeBytes<Row extends object>(rows: [string, Row][]): [string, Row][] {
  let left = MOST_BYTES;
  const end = rows.findIndex(([, row], place) => {
    left -= Buffer.byteLength(JSON.stringify(row));
    return left < 0 && place > 0;
  });
  return end < 0 ? rows : rows.slice(0, end);
}
