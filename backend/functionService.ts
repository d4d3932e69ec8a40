import { localWebConfig } from "../src/core/settings/localProject";
import { changeAsInCloud } from "./asInCloud";
import { readCaller } from "./auth/tokens";
import type { ImportSurroundings } from "./catalogImport/readBatch";
import type { Database } from "./database";
import { ServiceError } from "./errors";
import type { Service } from "./exchange";
import { FunctionCall, type RunStep, readRequest, runFunction } from "./functionCall";
import { nameFunctions } from "./functions";
import { playServices } from "./services/playServices";
import type { TestSwitches } from "./testSwitches";

/** Answers calls of the callable functions, each under its own name. */
export function createFunctionService(
  database: Database,
  switches: TestSwitches,
  surroundings: ImportSurroundings,
): Service {
  const functions = nameFunctions(surroundings);
  const change = changeAsInCloud(database);
  return {
    async handle(exchange) {
      const name = exchange.path.split("/").at(-1) ?? "";
      const run = functions.get(name);
      if (!run || exchange.method !== "POST") {
        throw new ServiceError("NOT_FOUND", `The backend has no function "${name}".`, { functionName: name });
      }
      const caller = readCaller(database, exchange.header("Authorization"));
      const { data } = await exchange.readJson();
      const request = readRequest(data, Number(exchange.header("Content-Length")));
      const orderedFailure = switches.takeFailure(name, caller);
      if (orderedFailure) throw orderedFailure;
      const wantedOutcome = switches.takeOutcome(name, caller);
      const callSurroundings = {
        backendUrl: exchange.url.origin,
        callerAddress: exchange.request.socket.remoteAddress ?? "",
        pageOrigin: exchange.header("Origin") ?? "",
        bucket: localWebConfig.storageBucket,
        secrets: database.secrets,
        services: playServices({ change, backendUrl: exchange.url.origin, wantedOutcome }),
        wantedOutcome,
      };
      const step: RunStep = (decide) =>
        change((draft) => decide(new FunctionCall(name, caller, draft, callSurroundings)));
      const result = await runFunction(run, request, step);
      exchange.answerJson({ result });
    },
  };
}
