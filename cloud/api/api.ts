import { HttpsError, onCall, onRequest } from "firebase-functions/https";
import { nameFunctions } from "../../backend/functions";
import { appCheckLimitedUseFunctions, appCheckSiteKey } from "../../src/core/settings/backendSettings";
import { functionOptions } from "../project";
import { serveFunction } from "./serveFunction";

const functions = nameFunctions();
const callables = new Map(
  [...functions].map(([name, run]) => [name, onCall(demandProof(name), serveFunction(name, run))]),
);

/** Of an older or a newer application. */
const unknown = onCall(() => {
  throw new HttpsError("not-found", "La nube de Quorvi no conoce esta función. Actualiza la aplicación.");
});

/** Clients wait no longer. */
const ANSWER_LIMIT_SECONDS = 70;

/**
 * All functions, each at its name below this one's address. As one service they stay warm, where a hundred would each start cold, and an
 * account's calls wait in one queue. Few instances keep it so: two that sell the same product at once stand in each other's way.
 */
export const api = onRequest(
  { ...functionOptions, memory: "1GiB", concurrency: 80, timeoutSeconds: ANSWER_LIMIT_SECONDS },
  (request, response) => {
    // Browsers ask beforehand whether they may call. On a slow line that is half of the time.
    response.setHeader("Access-Control-Max-Age", 3_600);
    const callable = callables.get(request.path.split("/").at(-1) ?? "") ?? unknown;
    return callable(request, response);
  },
);

/** Where the site can prove that it is ours, by App Check, nobody else is answered. Some functions take each proof only once. */
function demandProof(name: string) {
  const enforceAppCheck = appCheckSiteKey !== "";
  return { enforceAppCheck, consumeAppCheckToken: enforceAppCheck && appCheckLimitedUseFunctions.includes(name) };
}
