import { appCheckLimitedUseFunctions, functionsAddress } from "../settings/backendSettings";

/**
 * Plain requests to the cloud, for buyers' pages: its SDK is larger than all else that such a page loads. Everybody may ask
 * what is asked here, so that only a project which wants a proof of where requests come from refuses one.
 */
export async function sendPublicRequest(
  address: string,
  request: object,
  init?: RequestInit,
  proofOptions?: { isForOnce: boolean },
): Promise<Response> {
  const post = (proof?: HeadersInit) =>
    fetch(address, {
      ...init,
      method: "POST",
      body: JSON.stringify(request),
      headers: { ...init?.headers, ...proof },
    });
  const answer = await post();
  if (answer.status !== 401 && answer.status !== 403) return answer;
  const { getAppCheckProof } = await import("./appCheckProof");
  const proof = await getAppCheckProof(proofOptions);
  return proof ? post({ "X-Firebase-AppCheck": proof }) : answer;
}

/** As long as the cloud's own SDK waits. */
const ANSWER_LIMIT_MS = 70_000;

/** Browsers refuse to go on with more than 64 KB for a page that is gone. */
const LONGEST_FAREWELL = 60_000;

/**
 * Calls one of the cloud's functions for somebody without an account. A refusal carries what the function says; a request
 * without an answer has no message. Small requests outlive the page that sent them.
 */
export async function callPublicFunction<Answer>(name: string, data: object): Promise<Answer> {
  const answer = await sendPublicRequest(
    `${functionsAddress}/${name}`,
    { data },
    {
      headers: { "Content-Type": "application/json" },
      keepalive: JSON.stringify(data).length < LONGEST_FAREWELL,
      signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
    },
    { isForOnce: appCheckLimitedUseFunctions.includes(name) },
  ).catch((cause: unknown) => {
    throw createRefusal({ status: "UNAVAILABLE" }, cause);
  });
  const { result, error } = await answer.json().catch(() => ({ error: { status: "UNAVAILABLE" } }));
  if (!answer.ok || error) throw createRefusal(error ?? {});
  return result;
}

interface RefusalBody {
  message?: string;
  status?: string;
  details?: unknown;
}

/** An error with the same fields as the SDK's. */
function createRefusal({ message = "", status = "INTERNAL", details }: RefusalBody, cause?: unknown): Error {
  const code = `functions/${status.toLowerCase().replaceAll("_", "-")}`;
  return Object.assign(new Error(message, { cause }), { code, details });
}
