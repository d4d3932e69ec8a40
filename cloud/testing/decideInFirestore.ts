import { initializeApp } from "firebase-admin/app";
import { getFirestore } from "firebase-admin/firestore";
import { Database } from "../../backend/database";
import { TableDraft, type TableReader } from "../../backend/draft";
import { CLOCK_TABLE, type StoredDocument } from "../../backend/firestore/documents";
import { CloudDatabase } from "../database/cloudDatabase";

/**
 * Whatever a test changes in a database is decided in Firestore, and comes back as a copy: for clients, which speak to the local
 * backend, and for its own services.
 */
const open = Database.open.bind(Database);
/** A backend that begins anew in its folder finds its data in Firestore too. */
const projects = new Map<string, string>();
let count = 0;

Database.open = async (folder, secretsKey) => {
  const database = await open(folder, secretsKey);
  const projectId = projects.get(folder ?? "") ?? `tests-${process.pid}-${Date.now()}-${++count}`;
  if (folder) projects.set(folder, projectId);
  decideInFirestore(database, projectId);
  return database;
};

function decideInFirestore(copy: Database, projectId: string): void {
  const firestore = getFirestore(initializeApp({ projectId }, `${projectId} ${++count}`));
  const keepCopy = copy.change.bind(copy);
  const cloud = new CloudDatabase(firestore, {
    files: {
      has: (table) => table.startsWith("files/"),
      get: async (table, name) => copy.get(table, name),
      findPage: async (table, page) => copy.findPage(table, {}, page),
      keep: async () => {},
    },
    afterwards: (written) => keepCopy((draft) => written.moveTo(draft)),
  });
  // One after the other: the copy is then what Firestore has.
  let last: Promise<unknown> = Promise.resolve();
  copy.change = (decide) => {
    const decided = last.then(() =>
      cloud.change((draft) => {
        const own = new TableDraft(readBoth(draft as TableDraft, copy), draft);
        const result = decide(own);
        own.moveTo(draft as TableDraft);
        return result;
      }),
    );
    last = decided.catch(() => {});
    return decided;
  };
}

/** Whole tables are for the local backend's own services. Documents have the times that clients know, and Firestore's clock is its own. */
function readBoth(draft: TableDraft, copy: Database): TableReader {
  const takeTimes = <Row extends object>(table: string, key: string, row: Row): Row => {
    const known = copy.get<StoredDocument>(table, key);
    if (!known || !("updateTime" in row)) return row;
    return { ...row, createTime: known.createTime, updateTime: known.updateTime };
  };
  const takeAll = <Row extends object>(table: string, rows: [string, Row][]) =>
    rows.map(([key, row]): [string, Row] => [key, takeTimes(table, key, row)]);
  return {
    get<Row extends object>(table: string, key: string) {
      const row = draft.get<Row>(table, key) ?? (table === CLOCK_TABLE ? copy.get<Row>(table, key) : undefined);
      return row && takeTimes(table, key, row);
    },
    find: (table, wanted) => takeAll(table, draft.find(table, wanted)),
    findPage: (table, wanted, page) => takeAll(table, draft.findPage(table, wanted, page)),
    rows: (table) => copy.rows(table),
    tableNames: () => copy.tableNames(),
  };
}
