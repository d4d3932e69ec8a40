import { HttpsError, onCall, onRequest } from "firebase-functions/https";
import { nameFunctions } from "../../backend/functions";
import { appCheckLimitedUseFunctions, appCheckSiteKey } from "../../src/core/settings/backendSettings";
import { functionOptions } from "../project";
import { serveFunction } from "./serveFunction";

const functions = nameFunctions();
const callables = new Map(
  [...functions].map(([name, run]) => [name, onCall(demandProof(name), serveFunction(name, run))]),
);

/** Answers calls of unknown functions, which come from an older or a newer application. */
const unknown = onCall(() => {
  throw new HttpsError("not-found", "La nube de Quorvi no conoce esta función. Actualiza la aplicación.");
});

/** How long clients wait for an answer. */
const ANSWER_LIMIT_SECONDS = 70;

/**
 * Serves all functions, each at its name below this address. As one service they stay warm, where a hundred services
 * would each start cold, and an account's calls wait in one queue. Few instances keep it that way: two instances that
 * sell the same product at once get in each other's way.
 */
export const api = onRequest(
  { ...functionOptions, invoker: "public", memory: "1GiB", concurrency: 80, timeoutSeconds: ANSWER_LIMIT_SECONDS },
  (request, response) => {
    // Browsers ask beforehand whether they may call, which on a slow line is half of the time. With this header they
    // remember the answer.
    response.setHeader("Access-Control-Max-Age", 3_600);
    const callable = callables.get(request.path.split("/").at(-1) ?? "") ?? unknown;
    return callable(request, response);
  },
);

/**
 * If the site can prove by App Check that it is ours, callers without this proof get no answer. Some functions accept
 * each proof only once.
 */
function demandProof(name: string) {
  const enforceAppCheck = appCheckSiteKey !== "";
  return { enforceAppCheck, consumeAppCheckToken: enforceAppCheck && appCheckLimitedUseFunctions.includes(name) };
}
