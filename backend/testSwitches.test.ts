/*
 * Starts one real backend for all tests here, orders disturbances through its switches and checks
 * what a client then sees. The orders live in that backend's memory and would disturb the next
 * test, so they are cleared after each one.
 */
import { once } from "node:events";
import { connect } from "node:net";
import { networkInterfaces } from "node:os";
import { httpsCallable } from "firebase/functions";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type Backend, startBackend } from "./startBackend";
import { connectClient } from "./testing/connectClient";
import { switchesOf } from "./testing/switches";

let backend: Backend;
let switches: ReturnType<typeof switchesOf>;
beforeAll(async () => {
  // Port 0 lets the system pick a free port, so the real one is read from `backend.url`.
  backend = await startBackend({ port: 0 });
  switches = switchesOf(backend);
});
afterEach(() => switches.reset());
afterAll(() => backend.close());

/**
 * Undefined on a machine without an outside IPv4 address. The test that needs one is then skipped.
 */
const lanAddress = Object.values(networkInterfaces())
  .flatMap((addresses) => addresses ?? [])
  .find(({ family, internal }) => family === "IPv4" && !internal)?.address;

/** Sends a request that the backend can answer by itself. */
const ask = () => fetch(`${backend.url}/v0/b/shop/o/none`);

test("a lost network breaks open connections and every new one, until it is back", async () => {
  const open = connect(Number(new URL(backend.url).port), "127.0.0.1");
  open.write("GET /v0/b/shop/o/none HTTP/1.1\r\nHost: shop\r\n\r\n");
  // The backend counts a socket from its first request on, so the answer has to come before the
  // connections are dropped.
  await once(open, "data");
  // Listens before the order is sent, since the socket may close while the order is still awaited.
  const broken = once(open, "close");
  await switches.dropConnections();
  await broken;
  await expect(ask()).rejects.toThrow("fetch failed");

  await switches.restoreConnections();
  expect((await ask()).status).toBe(404);
});

test.runIf(lanAddress)("other machines on the network reach no switch", async () => {
  const shared = await startBackend({ port: 0, host: "0.0.0.0" });
  // The same machine counts as a stranger when it calls through its network address, because the
  // switches look at the connection's remote address.
  const url = shared.url.replace("127.0.0.1", lanAddress ?? "");
  await expect(switchesOf({ url }).dropConnections()).rejects.toThrow("PERMISSION_DENIED");
  await switchesOf(shared).reset();
  await shared.close();
});

test("answers come as late as a test asks", async () => {
  await switches.delayAnswers(80);
  const start = performance.now();
  await ask();
  expect(performance.now() - start).toBeGreaterThan(75);
});

test("the next call of a function fails as ordered, for its caller and once", async () => {
  const [client, other] = await Promise.all(
    ["one@quorvi.test", "two@quorvi.test"].map((email) => connectClient(backend, { email })),
  );
  if (!client || !other) throw new Error("Nobody signed in.");
  const functionName = "inventoryCommitMutation";
  const commit = ({ functions, uid }: typeof client) =>
    httpsCallable(functions, functionName)({ ownerUid: uid, idempotencyKey: "1", writes: [], inventoryDeltas: [] });

  const details = { retryAfter: 5 };
  await switches.failNextCall({
    functionName,
    status: "RESOURCE_EXHAUSTED",
    message: "Espera.",
    details,
    uid: client.uid,
  });
  // The order names the first client's account, so this call passes it by and leaves it waiting.
  await commit(other);
  await expect(commit(client)).rejects.toMatchObject({ code: "functions/resource-exhausted", details });
  // The refusal used the order up, so the same call now succeeds.
  await commit(client);
});

test("an unknown function is not found, by its name", async () => {
  const { functions } = await connectClient(backend);
  await expect(httpsCallable(functions, "makeCoffee")()).rejects.toMatchObject({
    code: "functions/not-found",
    message: expect.stringContaining("makeCoffee"),
  });
});
