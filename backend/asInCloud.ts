import { type Chance, type Drawn, drawWith, repeatDraws } from "./chance";
import type { Database } from "./database";
import { type Draft, type RunChange, TableDraft, type TableReader } from "./draft";
import { tableCollection } from "./firestore/documents";
import { requireIndexes } from "./firestore/indexes";
import { NAME } from "./firestore/queryFields";
import { DOCUMENT_TABLES, FUNCTION_ROWS, type Wanted } from "./rowFields";
import type { Page } from "./rowPages";

/** True in all tests. Functions are then checked for what Firestore demands of them. */
export const isChecked = process.env.QUORVI_CHECK_FUNCTIONS === "1";

/** Tables of outside services that the local backend plays. A Firebase project has none of them. */
const PLAYED_TABLES = ["marketplace-purchases", "meta-messages"];

/**
 * The collections that a function may list as a whole. An account has a few dozen of these records, however large its
 * stores are.
 */
const SMALL_COLLECTIONS = ["notification_tokens", "profiles", "stores", "users"];
const MOST_ROWS = 500;

/**
 * Runs a change under the conditions of Firestore, and fails if it wouldn't work there. Firestore may run a change
 * several times and keeps the last run: any other effect than setting rows would then happen each time, and random
 * values that don't come from the draft would differ. Each row that a change reads there also takes time and money.
 */
export function asInCloud<Result>(decide: (draft: Draft) => Result): (draft: TableDraft) => Result {
  if (!isChecked) return decide;
  return (draft) => {
    const drawn: Drawn[] = [];
    const run = (chance: Chance) => {
      const own = new TableDraft(new CountedRows(draft), chance);
      return { own, result: drawWith(chance, () => decide(own)) };
    };
    const now = new Date().toISOString();
    const [first, second] = [run(repeatDraws(drawn, now)), run(repeatDraws(drawn, now))];
    compareRuns(first.own, second.own);
    second.own.moveTo(draft);
    return second.result;
  };
}

/** Runs changes that no call asks for: those of followers and of schedules. */
export const changeAsInCloud =
  (database: Database): RunChange =>
  (decide) =>
    database.change(asInCloud(decide));

/**
 * Fails when the second run set other rows than the first. Times may differ, since code that asks the clock itself gets
 * a later one, and only the last run is kept.
 */
function compareRuns(first: TableDraft, second: TableDraft): void {
  const [once, again] = [first, second].map(({ changed }) =>
    Object.fromEntries(
      [...changed].flatMap(([table, rows]) => [...rows].map(([key, row]) => [`${table} ${key}`, row])),
    ),
  );
  for (const place of new Set([...Object.keys(once ?? {}), ...Object.keys(again ?? {})])) {
    const [one, other] = [once?.[place], again?.[place]].map(withoutTimes);
    if (one === other) continue;
    throw new Error(`A change that ran again set another row at ${place}:\n${one}\n${other}`);
  }
}

const TIMES = /\d{4}-\d\d-\d\dT\d\d[:-]\d\d[:-]\d\d[.-]\d+Z|\b1\d{12}(\d{3})?\b/g;
const withoutTimes = (row: object | undefined) => JSON.stringify(row)?.replace(TIMES, "(time)");

class CountedRows implements TableReader {
  private readonly read = new Set<string>();

  constructor(private readonly rowsBelow: TableReader) {}

  get<Row extends object>(table: string, key: string): Row | undefined {
    this.count(table, key);
    return this.rowsBelow.get<Row>(table, key);
  }

  find<Row extends object>(table: string, wanted: Wanted): [string, Row][] {
    const collection = table.slice(table.lastIndexOf("/") + 1);
    const isSmall = table.startsWith(DOCUMENT_TABLES) && SMALL_COLLECTIONS.includes(collection);
    if (Object.keys(wanted).length === 0 && !isSmall) throw new Error(`A function may not list all of ${table}.`);
    const found = this.rowsBelow.find<Row>(table, wanted);
    for (const [key] of found) this.count(table, key);
    return found;
  }

  findPage<Row extends object>(table: string, wanted: Wanted, page: Page): [string, Row][] {
    if (!PLAYED_TABLES.includes(table)) requirePageIndex(table, wanted, page);
    const found = this.rowsBelow.findPage<Row>(table, wanted, page);
    for (const [key] of found) this.count(table, key);
    return found;
  }

  rows(table: string): never {
    throw new Error(`A function may not list all of ${table}.`);
  }

  tableNames(): never {
    throw new Error("A function may not list all tables.");
  }

  private count(table: string, key: string): void {
    this.read.add(`${table}\n${key}`);
    if (this.read.size > MOST_ROWS)
      throw new Error(`A change read more than ${MOST_ROWS} rows, the last one in ${table}.`);
  }
}

function requirePageIndex(table: string, wanted: Wanted, { newestBy, oldestBy }: Page): void {
  const conditions = Object.keys(wanted).map((fieldPath) => ({ fieldPath, use: "value" as const }));
  const timeField = newestBy ?? oldestBy;
  const direction = newestBy ? -1 : 1;
  const order = timeField ? [timeField, NAME].map((fieldPath) => ({ field: { fieldPath }, direction })) : [];
  requireIndexes(tableCollection(table) ?? `${table}/${FUNCTION_ROWS}`, [conditions], order);
}
