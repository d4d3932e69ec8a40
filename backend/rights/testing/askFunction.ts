import { asInCloud } from "../../asInCloud";
import type { Caller } from "../../auth/tokens";
import { Database } from "../../database";
import { type RunChange, TableDraft } from "../../draft";
import type { PlainRecord } from "../../firestore/values";
import { FunctionCall, type RunStep, runFunction } from "../../functionCall";
import { nameFunctions } from "../../functions";
import { playServices } from "../../services/playServices";
import { type Visitor, type VisitorName, visitors } from "./accessTable";
import { BUCKET, describeVisitor, openAskedShop } from "./askedShop";

/** Opens a shop in memory, for tests that ask its functions for a lot of things. */
export async function openFunctions() {
  const functions = nameFunctions({ localSites: [], signal: new AbortController().signal });
  const database = await Database.open();
  const shop = openAskedShop(database);
  const surroundings = {
    backendUrl: "http://127.0.0.1",
    callerAddress: "",
    pageOrigin: "",
    bucket: BUCKET,
    secrets: database.secrets,
    wantedOutcome: "",
  };

  /** Calls a function as one of the visitors. What it changes stays in the draft. */
  function ask(draft: TableDraft, functionName: string, visitor: VisitorName, request: PlainRecord = {}) {
    const { provider, email }: Visitor = visitors[visitor];
    const caller: Caller | undefined = provider && { uid: visitor, provider, email, isEmailVerified: true };
    const change: RunChange = async (decide) => {
      const changed = new TableDraft(draft);
      const result = asInCloud(decide)(changed);
      changed.moveTo(draft);
      return result;
    };
    const own = { ...surroundings, services: playServices({ change }) };
    const step: RunStep = (decide) => change((changed) => decide(new FunctionCall(functionName, caller, changed, own)));
    const run = functions.get(functionName);
    if (!run) throw new Error(`There is no function ${functionName}.`);
    return runFunction(run, { ...describeVisitor(visitor), ...request }, step);
  }

  return { functions, shop, ask };
}
