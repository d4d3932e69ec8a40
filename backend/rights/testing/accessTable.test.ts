import { beforeAll, expect, test, vi } from "vitest";
import type { Caller } from "../../auth/tokens";
import { Database } from "../../database";
import { ACCOUNT_COLLECTIONS, ROOT_COLLECTIONS } from "../../deletion/belongings";
import { ServiceError } from "../../errors";
import { writeDocument } from "../../firestore/documents";
import { requests } from "../../firestore/requests";
import { readParentName } from "../../firestore/resourceNames";
import { encodeFields } from "../../firestore/values";
import { mayReadDocument } from "../documentAccess";
import { mayAddFile, mayChangeFile, mayReadFile } from "../fileAccess";
import { findFaults, listRecordCases, type RecordCase, uidOf } from "./accessCases";
import { accountCollections, publicCollections, type Visitor, type VisitorName, visitors } from "./accessTable";
import { type FileCase, listFileCases } from "./fileCases";

const { cases, documents } = listRecordCases();
let database: Database;

beforeAll(async () => {
  vi.stubEnv("VITE_DEVELOPER_EMAILS", `someone@quorvi.test, ${visitors.maker.email}`);
  database = await Database.open();
  await database.change((draft) => {
    for (const [path, record] of Object.entries(documents)) {
      writeDocument(draft, path, encodeFields(record));
    }
  });
});

function callerOf(name: VisitorName): Caller | undefined {
  const { provider, email }: Visitor = visitors[name];
  return provider && { uid: uidOf(name), provider, email, isEmailVerified: true };
}

/** Returns whether the local backend allows a request. It is asked without the network. */
async function isRecordOpen({ visitor, request: { verb, parent, body } }: RecordCase): Promise<boolean> {
  const answer = requests.get(verb);
  if (!answer) throw new Error(`The backend has no ${verb}.`);
  try {
    await answer(database, { caller: callerOf(visitor), parent: readParentName(parent), body });
    return true;
  } catch (error) {
    if (error instanceof ServiceError && error.status === "PERMISSION_DENIED") return false;
    throw error;
  }
}

function isFileOpen({ visitor: name, use, path, ownerUid }: FileCase): boolean {
  const visitor = { caller: callerOf(name), reader: database };
  if (use === "read") return mayReadFile(visitor, path, ownerUid);
  const mayChange = use === "add" || mayChangeFile(visitor, path, ownerUid);
  return mayChange && (use === "remove" || mayAddFile(visitor, path, ownerUid));
}

test("every collection is in the table", () => {
  expect(accountCollections).toEqual(expect.arrayContaining(ACCOUNT_COLLECTIONS));
  expect(publicCollections).toEqual(expect.arrayContaining(ROOT_COLLECTIONS));
});

test("a store's records are for whom the table names, and for nobody else", async () => {
  expect(await findFaults(cases, isRecordOpen)).toEqual([]);
});

test("a maker's address counts once Google has seen that it is theirs", () => {
  const { email } = visitors.maker;
  const mayRead = (isEmailVerified: boolean) => {
    const caller: Caller = { uid: "claims", provider: "google.com", email, isEmailVerified };
    return mayReadDocument({ caller, reader: database }, `developer_clients/${uidOf("owner")}`, undefined);
  };
  expect([true, false].map(mayRead)).toEqual([true, false]);
});

test("a store's files are for whom the table names, and for nobody else", async () => {
  expect(await findFaults(listFileCases(), isFileOpen)).toEqual([]);
});
