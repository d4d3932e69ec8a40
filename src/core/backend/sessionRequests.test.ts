import { expect, test, vi } from "vitest";
import { keepSessionThroughOutages } from "./sessionRequests";

const LOOKUP = "https://identitytoolkit.googleapis.com/v1/accounts:lookup?key=k";
const PASS = "https://securetoken.googleapis.com/v1/token?key=k";

test.each([
  { address: LOOKUP, status: 503, isLineDead: true },
  { address: PASS, status: 429, isLineDead: true },
  { address: PASS, status: 400, isLineDead: false },
  { address: LOOKUP, status: 200, isLineDead: false },
  { address: "https://identitytoolkit.googleapis.com/v1/accounts:signInWithIdp", status: 503, isLineDead: false },
])("the answer $status from $address counts as a dead line: $isLineDead", async ({ address, status, isLineDead }) => {
  vi.stubGlobal("fetch", async () => new Response("{}", { status }));
  keepSessionThroughOutages();
  const answer = fetch(address, { method: "POST" });
  if (isLineDead) await expect(answer).rejects.toThrow(TypeError);
  else expect((await answer).status).toBe(status);
  vi.unstubAllGlobals();
});
