import { readCaller } from "./auth/tokens";
import type { Database } from "./database";
import { ServiceError } from "./errors";
import { isRecord, type Service } from "./exchange";
import type { PlainRecord } from "./firestore/values";
import { type CallableFunction, FunctionCall, type FunctionGroup } from "./functionCall";
import { inventoryFunctions } from "./functions/inventory";
import type { TestSwitches } from "./testSwitches";

const functions = joinGroups([inventoryFunctions]);

/** Callable functions, at `/<project>/<region>/<name>`. */
export function createFunctionService(database: Database, switches: TestSwitches): Service {
  return {
    async handle(exchange) {
      const name = exchange.path.split("/")[3] ?? "";
      const run = functions.get(name);
      if (!run || exchange.method !== "POST") {
        throw new ServiceError("NOT_FOUND", `The backend has no function "${name}".`, { functionName: name });
      }
      const caller = readCaller(database, exchange.header("Authorization"));
      const request = readRequest(await exchange.readJson());
      const orderedFailure = switches.takeFailure(name, caller);
      if (orderedFailure) throw orderedFailure;
      const result = await database.change((draft) => run(request, new FunctionCall(name, caller, draft)));
      exchange.answerJson({ result });
    },
  };
}

function readRequest({ data }: Record<string, unknown>): PlainRecord {
  if (data === undefined || data === null) return {};
  if (!isRecord(data)) throw new ServiceError("INVALID_ARGUMENT", "A function takes one record.");
  return data;
}

function joinGroups(groups: FunctionGroup[]): Map<string, CallableFunction> {
  const joined = new Map<string, CallableFunction>();
  for (const [name, run] of groups.flatMap((group) => Object.entries(group))) {
    if (joined.has(name)) throw new Error(`Two functions are called ${name}.`);
    joined.set(name, run);
  }
  return joined;
}
