import { initializeApp } from "firebase-admin/app";
import { getFirestore } from "firebase-admin/firestore";
import { Database } from "../../backend/database";
import { TableDraft, type TableReader } from "../../backend/draft";
import { CLOCK_TABLE, type StoredDocument } from "../../backend/firestore/documents";
import { CloudDatabase } from "../database/cloudDatabase";

/**
 * Lets Firestore decide whatever a test changes in a database. The result comes back as a copy: for clients, which
 * speak to the local backend, and for the backend's own services.
 */
const open = Database.open.bind(Database);
/** The project of each data folder. A backend that is started again in its folder finds its data in Firestore, too. */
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
  // Changes run one after the other, so that the copy always has what Firestore has.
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

/**
 * Reads from Firestore, and from the copy what only the copy has: whole tables for the local backend's own services,
 * and the times of documents that clients know, since Firestore has a clock of its own.
 */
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
