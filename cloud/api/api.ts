import { type CallableRequest, HttpsError, onCall, onRequest } from "firebase-functions/https";
import type { Caller } from "../../backend/auth/tokens";
import { ServiceError } from "../../backend/errors";
import type { PlainRecord } from "../../backend/firestore/values";
import { FunctionCall, type FunctionGroup, type RunStep } from "../../backend/functionCall";
import { listFunctionGroups } from "../../backend/functions";
import { functionOptions, openProject } from "../project";

const groups = listFunctionGroups({ localSites: [], signal: new AbortController().signal });
const callables = new Map(
  groups
    .flatMap((group) => Object.entries(group))
    .map(([name, run]) => [name, onCall(functionOptions, serve(name, run))]),
);

/**
 * All functions, each at its name below this one's address. As one service they stay warm, where a hundred would each start cold, and an
 * account's calls wait in one queue.
 */
export const api = onRequest({ ...functionOptions, concurrency: 40, cors: false }, (request, response) => {
  const name = request.path.split("/").at(-1) ?? "";
  const callable = callables.get(name);
  if (callable) return callable(request, response);
  response.status(404).json({ error: { status: "NOT_FOUND", message: `There is no function "${name}".` } });
});

function serve(name: string, run: FunctionGroup[string]) {
  return async (request: CallableRequest): Promise<PlainRecord> => {
    const { database, secrets, bucket } = openProject();
    const caller = readCaller(request);
    const surroundings = {
      backendUrl: `https://${request.rawRequest.hostname}`,
      callerAddress: request.rawRequest.ip ?? "",
      pageOrigin: request.rawRequest.header("Origin") ?? "",
      secrets,
      bucket,
      playsServices: false,
      wantedOutcome: "",
    };
    const data = (request.data ?? {}) as PlainRecord;
    const queue = String(data.ownerUid || data.catalogId || caller?.uid || "");
    const step: RunStep = (decide) =>
      database.change((draft) => decide(new FunctionCall(name, caller, draft, surroundings)), queue);
    try {
      return await ("inSteps" in run ? run.inSteps(data, step) : step((call) => run(data, call)));
    } catch (error) {
      throw error instanceof ServiceError ? toHttpsError(error) : error;
    }
  };
}

function readCaller({ auth }: CallableRequest): Caller | undefined {
  if (!auth) return undefined;
  const { email, name, firebase } = auth.token;
  return { uid: auth.uid, email, name, provider: firebase.sign_in_provider as Caller["provider"] };
}

function toHttpsError({ status, message, details }: ServiceError): HttpsError {
  return new HttpsError(status.toLowerCase().replaceAll("_", "-") as HttpsError["code"], message, details);
}
