/*
 * Checks how deletions are retried, at two levels. The guard renews the session and asks once more
 * when the cloud refuses it, and accepts nothing but "completed"; the client repeats a request
 * while the cloud says that it goes on.
 */
import { expect, test, vi } from "vitest";

/**
 * The mock's factory is moved above ordinary constants, so the account it reads has to be hoisted
 * as well.
 */
const ana = vi.hoisted(() => ({ uid: "ana", isAnonymous: false, getIdToken: vi.fn(() => Promise.resolve("token")) }));
vi.mock("./backendAuth", () => ({ backendAuth: { currentUser: ana, authStateReady: () => Promise.resolve() } }));
const { createAccountDataClient, runGuardedDeletion } = await import("./accountDataClient");

const place = { scope: "store-backend", functionName: "deleteOwnStoreData" };
const refusal = { code: "functions/unauthenticated" };
/**
 * A function, so that each rejected promise is made when it is asked for and is handled at once.
 */
const refuse = () => Promise.reject(refusal);

test("a deletion that the cloud refuses for the session is asked for once more, with a new session", async () => {
  const request = vi.fn().mockRejectedValueOnce(refusal).mockResolvedValueOnce({ status: "completed" });
  await expect(runGuardedDeletion("ana", place, request)).resolves.toEqual({ status: "completed" });
  // True forces a new token, once before each request. Nothing in this file clears these calls, so
  // the exact list relies on no earlier test here asking for one.
  expect(ana.getIdToken.mock.calls).toEqual([[true], [true]]);
});

test.each([
  { outcome: "refused twice", answers: [refuse, refuse], failure: refusal },
  {
    outcome: "left half done",
    answers: [async () => ({ status: "running" })],
    failure: {
      message:
        "No se pudo completar el borrado en store-backend / deleteOwnStoreData. Respuesta de borrado incompleta.",
      code: "delete-failed",
    },
  },
])("a deletion $outcome has failed", async ({ answers, failure }) => {
  // The answers are used up one by one; a request beyond them fails the test.
  const request = () => answers.shift()?.() ?? expect.unreachable();
  await expect(runGuardedDeletion("ana", place, request)).rejects.toMatchObject(failure);
});

test("what the cloud can't finish within one answer is asked for again, as the same request", async () => {
  const details = { reason: "store_deletion_in_progress" };
  const callFunction = vi
    .fn()
    .mockRejectedValueOnce({ details: { ...details, goesOn: true } })
    .mockResolvedValueOnce({ status: "completed" })
    .mockRejectedValueOnce({ details });
  const client = createAccountDataClient({ callFunction });
  expect(await client.deleteOwnStoreData({ requestId: "one" })).toEqual({ status: "completed" });
  expect(callFunction.mock.calls).toEqual(Array(2).fill(["deleteOwnStoreData", { requestId: "one" }]));
  // Without `goesOn` the same reason is final, so the error passes through unchanged.
  await expect(client.deleteOwnStoreData({ requestId: "two" })).rejects.toEqual({ details });
});
