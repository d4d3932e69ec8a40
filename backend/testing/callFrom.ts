import { changeAsInCloud } from "../asInCloud";
import type { Caller } from "../auth/tokens";
import type { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { FunctionCall, type FunctionGroup, type RunStep, runFunction } from "../functionCall";
import type { OutsideServices } from "../services/outsideServices";
import { playServices } from "../services/playServices";

interface Asked {
  database: Database;
  functions: FunctionGroup;
  caller?: Caller;
  /** Services that answer otherwise than the played ones. */
  services?: Partial<OutsideServices>;
}

/** Calls a function as somebody at this address. Over the network, all tests come from the same one. */
export async function callFrom(
  callerAddress: string,
  { database, functions, caller, services }: Asked,
  name: string,
  request: PlainRecord,
): Promise<PlainRecord> {
  const change = changeAsInCloud(database);
  const surroundings = {
    backendUrl: "",
    callerAddress,
    pageOrigin: "",
    bucket: "",
    secrets: database.secrets,
    services: { ...playServices({ change }), ...services },
    wantedOutcome: "",
  };
  const step: RunStep = (decide) => change((draft) => decide(new FunctionCall(name, caller, draft, surroundings)));
  const run = functions[name];
  if (!run) throw new Error(`There is no function ${name}.`);
  return runFunction(run, request, step);
}
