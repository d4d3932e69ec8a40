import { expect, test, vi } from "vitest";

const ana = vi.hoisted(() => ({ uid: "ana", isAnonymous: false, getIdToken: vi.fn(() => Promise.resolve("token")) }));
vi.mock("./backendAuth", () => ({ backendAuth: { currentUser: ana, authStateReady: () => Promise.resolve() } }));
const { runGuardedDeletion } = await import("./accountDataClient");

const refusal = { code: "functions/unauthenticated" };
const refuse = () => Promise.reject(refusal);

test("a deletion that the cloud refuses for the session is asked for once more, with a new session", async () => {
  const request = vi.fn().mockRejectedValueOnce(refusal).mockResolvedValueOnce({ status: "completed" });
  await expect(runGuardedDeletion("ana", request)).resolves.toEqual({ status: "completed" });
  expect(ana.getIdToken.mock.calls).toEqual([[true], [true]]);
});

test.each([
  { outcome: "refused twice", answers: [refuse, refuse], failure: refusal },
  {
    outcome: "left half done",
    answers: [async () => ({ status: "running" })],
    failure: { message: "Respuesta de borrado incompleta." },
  },
])("a deletion $outcome has failed", async ({ answers, failure }) => {
  const request = () => answers.shift()?.() ?? expect.unreachable();
  await expect(runGuardedDeletion("ana", request)).rejects.toMatchObject(failure);
});
