import type { CallableRequest } from "firebase-functions/https";
import { expect, test, vi } from "vitest";
import { refuse } from "../../backend/errors";
import type { CallableFunction } from "../../backend/functionCall";
import { serveFunction } from "./serveFunction";

vi.stubEnv("GCLOUD_PROJECT", `api-${process.pid}`);
vi.stubEnv("QUORVI_SECRETS_KEY", "only here");

function ask(run: CallableFunction, { headers = {}, token = {}, data = {} as unknown, bodyLength = 2 } = {}) {
  const header = (name: string) => (headers as Record<string, string>)[name];
  const rawRequest = { header, hostname: "functions.test", rawBody: { length: bodyLength } };
  const auth = { uid: "ana", token: { firebase: { sign_in_provider: "google.com" }, ...token } };
  return serveFunction("try", run)({ data, auth, rawRequest } as unknown as CallableRequest);
}

test("a function knows who calls, as Google says, and gives back what it has", async () => {
  const token = { email: "ana@example.com", email_verified: true, name: "Ana" };
  const answer = await ask((_request, { caller }) => ({ caller: { ...caller }, missing: undefined }), { token });
  const caller = { uid: "ana", email: "ana@example.com", isEmailVerified: true, name: "Ana", provider: "google.com" };
  expect(answer).toStrictEqual({ caller });
});

test("nobody becomes another stranger by what they write into a header", async () => {
  const callFrom = (forwarded: string) =>
    ask((_request, { callerNetwork }) => ({ callerNetwork }), { headers: { "X-Forwarded-For": forwarded } });
  const known = await callFrom("203.0.113.9");
  expect(await callFrom("1.2.3.4, 203.0.113.9")).toEqual(known);
  expect(await callFrom("203.0.113.9, 203.0.113.10")).not.toEqual(known);
});

const failWith = (error: unknown) => () => {
  throw error;
};

test.each([
  {
    of: "a refusal",
    run: failWith(refuse("Ya no hay.")),
    told: { code: "failed-precondition", message: "Ya no hay." },
  },
  { of: "a fault", run: failWith(new Error("secret")), told: { code: "internal", message: /no pudo terminar/ } },
  { of: "no record", data: [1], told: { code: "invalid-argument" } },
  { of: "too much", bodyLength: 11_000_000, told: { code: "invalid-argument", message: /por partes/ } },
])("of $of the caller is told what they may know", async ({ run = () => ({}), told, ...sent }) => {
  const message = told.message instanceof RegExp ? expect.stringMatching(told.message) : told.message;
  await expect(ask(run, sent)).rejects.toMatchObject(message ? { ...told, message } : told);
});
