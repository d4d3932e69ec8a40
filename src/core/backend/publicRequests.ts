import { functionsAddress } from "../settings/backendSettings";

/**
 * Plain requests to the cloud, for buyers' pages: its SDK is larger than all else that such a page loads. Everybody may ask
 * what is asked here, so that only a project which wants a proof of where requests come from refuses one.
 */
export async function sendPublicRequest(address: string, request: object, init?: RequestInit): Promise<Response> {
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
  const proof = await getAppCheckProof();
  return proof ? post({ "X-Firebase-AppCheck": proof }) : answer;
}

/** Calls one of the cloud's functions for somebody without an account. The request outlives the page that sent it. */
export async function callPublicFunction<Answer>(name: string, data: object): Promise<Answer> {
  const headers = { "Content-Type": "application/json" };
  const answer = await sendPublicRequest(`${functionsAddress}/${name}`, { data }, { headers, keepalive: true });
  if (!answer.ok) throw new Error(`public-function-${answer.status}`);
  const { result } = await answer.json();
  return result;
}
