import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

test("a store that is asked for twice is made once, and nobody without a session makes one", async () => {
  const { functions, uid } = await connectClient(backend, { email: "first-store@quorvi.test" });
  const create = httpsCallable(functions, "accountStoreCreate");
  const first = await create({ storeId: "s1", store: { name: "El Faro" } });
  expect(first.data).toEqual({ storePayload: { id: "s1", name: "El Faro", ownerUid: uid } });
  expect((await create({ storeId: "s1", store: { name: "Otra" } })).data).toEqual(first.data);

  const stranger = await connectClient(backend);
  const refusal = httpsCallable(stranger.functions, "accountStoreCreate")({ storeId: "s2", store: {} });
  await expect(refusal).rejects.toMatchObject({ code: "functions/unauthenticated" });
});
