import { localWebConfig } from "../src/core/settings/localProject";
import { asInCloud } from "./asInCloud";
import { readCaller } from "./auth/tokens";
import type { ImportSurroundings } from "./catalogImport/readBatch";
import type { Database } from "./database";
import { ServiceError } from "./errors";
import { isRecord, type Service } from "./exchange";
import type { PlainRecord } from "./firestore/values";
import { FunctionCall, type FunctionGroup, type RunStep } from "./functionCall";
import { listFunctionGroups } from "./functions";
import type { TestSwitches } from "./testSwitches";

/** Callable functions, each at its name. */
export function createFunctionService(
  database: Database,
  switches: TestSwitches,
  surroundings: ImportSurroundings,
): Service {
  const functions = joinGroups(listFunctionGroups(surroundings));
  return {
    async handle(exchange) {
      const name = exchange.path.split("/").at(-1) ?? "";
      const run = functions.get(name);
      if (!run || exchange.method !== "POST") {
        throw new ServiceError("NOT_FOUND", `The backend has no function "${name}".`, { functionName: name });
      }
      const caller = readCaller(database, exchange.header("Authorization"));
      const request = readRequest(await exchange.readJson());
      const orderedFailure = switches.takeFailure(name, caller);
      if (orderedFailure) throw orderedFailure;
      const callSurroundings = {
        backendUrl: exchange.url.origin,
        callerAddress: exchange.request.socket.remoteAddress ?? "",
        pageOrigin: exchange.header("Origin") ?? "",
        bucket: localWebConfig.storageBucket,
        secrets: database.secrets,
        playsServices: true,
        wantedOutcome: switches.takeOutcome(name, caller),
      };
      const step: RunStep = (decide) =>
        database.change(asInCloud((draft) => decide(new FunctionCall(name, caller, draft, callSurroundings))));
      const result = await ("inSteps" in run ? run.inSteps(request, step) : step((call) => run(request, call)));
      exchange.answerJson({ result });
    },
  };
}

function readRequest({ data }: Record<string, unknown>): PlainRecord {
  if (data === undefined || data === null) return {};
  if (!isRecord(data)) throw new ServiceError("INVALID_ARGUMENT", "A function takes one record.");
  return data;
}

function joinGroups(groups: FunctionGroup[]): Map<string, FunctionGroup[string]> {
  const joined = new Map<string, FunctionGroup[string]>();
  for (const [name, run] of groups.flatMap((group) => Object.entries(group))) {
    if (joined.has(name)) throw new Error(`Two functions are called ${name}.`);
    joined.set(name, run);
  }
  return joined;
}
