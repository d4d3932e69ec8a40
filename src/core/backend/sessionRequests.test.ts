/*
 * Checks which answers of the sign-in service come out of the wrapped fetch as a thrown TypeError,
 * the way a dead line does, and which reach the caller with their status. Each case stubs the
 * global fetch with one fixed answer before keepSessionThroughOutages runs, because the wrapper
 * calls whatever fetch it finds at that moment.
 */
import { expect, test, vi } from "vitest";
import { keepSessionThroughOutages } from "./sessionRequests";

const LOOKUP = "https://identitytoolkit.googleapis.com/v1/accounts:lookup?key=k";
const PASS = "https://securetoken.googleapis.com/v1/token?key=k";

// A 400 with TOKEN_EXPIRED ends differently by address: the body is read only for a lookup, while
// at the token address only 429 and 500 upwards throw.
test.each([
  { address: LOOKUP, status: 503, isLineDead: true },
  { address: PASS, status: 429, isLineDead: true },
  { address: PASS, status: 400, isLineDead: false },
  { address: LOOKUP, status: 200, isLineDead: false },
  { address: LOOKUP, status: 400, message: "TOKEN_EXPIRED", isLineDead: true },
  { address: LOOKUP, status: 400, message: "USER_DISABLED", isLineDead: false },
  { address: PASS, status: 400, message: "TOKEN_EXPIRED", isLineDead: false },
  { address: "https://identitytoolkit.googleapis.com/v1/accounts:signInWithIdp", status: 503, isLineDead: false },
])("the answer $status $message from $address counts as a dead line: $isLineDead", async (asked) => {
  const { address, status, message = "", isLineDead } = asked;
  vi.stubGlobal("fetch", async () => new Response(JSON.stringify({ error: { message } }), { status }));
  keepSessionThroughOutages();
  const answer = fetch(address, { method: "POST" });
  if (isLineDead) await expect(answer).rejects.toThrow(TypeError);
  else expect((await answer).status).toBe(status);
  // Brings back the fetch from before the stub, which also drops the wrapper that was assigned
  // over it.
  vi.unstubAllGlobals();
});
