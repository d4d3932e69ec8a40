import { initializeApp } from "firebase-admin/app";
import { type Firestore, getFirestore } from "firebase-admin/firestore";
import type { Caller } from "../../backend/auth/tokens";
import type { PlainRecord } from "../../backend/firestore/values";
import { FunctionCall, runFunction } from "../../backend/functionCall";
import { nameFunctions } from "../../backend/functions";
import { SecretBox } from "../../backend/secretBox";
import { CloudDatabase, type Cost } from "../database/cloudDatabase";

let count = 0;

/** Opens an empty Firestore, which no other test sees. */
export const openFirestore = (): Firestore => {
  const projectId = `instances-${process.pid}-${Date.now()}-${++count}`;
  return getFirestore(initializeApp({ projectId }, projectId));
};

const functions = nameFunctions();
const surroundings = {
  backendUrl: "",
  callerAddress: "",
  pageOrigin: "",
  bucket: "",
  secrets: new SecretBox("only here"),
  services: {},
  wantedOutcome: "",
};

/** These tests don't touch any files. */
const files = {
  has: () => false,
  get: async () => undefined,
  findPage: async () => [],
  keep: async () => {},
};

/** Starts one of several servers of a project. The others don't know what it remembers, nor who is waiting there. */
export function startInstance(firestore: Firestore, caller: Caller) {
  const costs: Cost[] = [];
  const written: [table: string, key: string, row: object | undefined][] = [];
  const database = new CloudDatabase(firestore, {
    files,
    async afterwards({ changed }) {
      for (const [table, rows] of changed) for (const [key, row] of rows) written.push([table, key, row]);
    },
    note: (cost) => costs.push(cost),
  });
  const call = (name: string, request: PlainRecord, as = caller): Promise<PlainRecord> => {
    const step = <Result>(decide: (call: FunctionCall) => Result) =>
      database.change((draft) => decide(new FunctionCall(name, as, draft, surroundings)), caller.uid);
    const run = functions.get(name);
    if (!run) throw new Error(`There is no function ${name}.`);
    return runFunction(run, request, step);
  };
  return { call, costs, written, database };
}
