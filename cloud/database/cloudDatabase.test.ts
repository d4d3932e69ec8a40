import { randomBytes, randomUUID } from "node:crypto";
import { Timestamp } from "firebase-admin/firestore";
import { expect, test, vi } from "vitest";
import type { Caller } from "../../backend/auth/tokens";
import type { PlainRecord } from "../../backend/firestore/values";
import { accountDataPath, PlainDocuments } from "../../backend/plainDocuments";
import { openFirestore, startInstance } from "../testing/instances";

const owner: Caller = { uid: "owner", provider: "google.com" };
const place = { ownerUid: owner.uid, storeId: "s1" };

/** Opens a shop with this many units of its one product, and servers that know nothing of each other. */
async function openShop(stock: number, instanceCount: number) {
  const firestore = openFirestore();
  const instances = Array.from({ length: instanceCount }, () => startInstance(firestore, owner));
  const { database } = startInstance(firestore, owner);
  const inAccount = <Result>(use: (account: PlainDocuments) => Result) =>
    database.change((draft) => use(new PlainDocuments(draft, accountDataPath(owner.uid))));
  await inAccount((account) => {
    account.set("stores", "s1", { name: "Café Alma" });
    account.set("profiles", "p", { storeId: "s1", role: "master" });
    account.set("inventory", "coffee", { storeId: "s1", name: "Café", stock });
    account.set("layaways", "credit", { storeId: "s1", remainingBalance: 50, updatedAt: "1" });
  });
  /** Sends the same request to every server, as after a lost answer. */
  const askAll = (name: string, request: PlainRecord) =>
    Promise.all(instances.map(({ call }) => call(name, request).catch(({ status }) => status)));
  return { firestore, instances, inAccount, askAll };
}

const commit = (id: string, { stockDelta = 0, ...write }: PlainRecord = {}) => ({
  ...place,
  idempotencyKey: id,
  inventoryDeltas: stockDelta ? [{ productId: "coffee", stockDelta }] : [],
  writes: [{ collectionName: "sales", id, mode: "set", ...write }],
});

const sale = (id: string) =>
  commit(id, { stockDelta: -1, data: { id, storeId: "s1", items: [{ id: "coffee", quantity: 1 }] } });

test.each([2, 4])(
  "twenty tills on %d instances sell each unit once, though each sale is sent to all",
  async (count) => {
    const { instances, inAccount, askAll } = await openShop(50, count);
    const tills = Array.from({ length: 20 }, async () => {
      const answers: unknown[][] = [];
      for (let sold = 0; sold < 3; sold++) answers.push(await askAll("inventoryCommitMutation", sale(randomUUID())));
      return answers;
    });
    const sales = (await Promise.all(tills)).flat();
    const refused = sales.filter((answers) => answers.every((answer) => answer === "FAILED_PRECONDITION"));
    const sold = sales.filter((answers) => answers.every((answer) => typeof answer === "object"));
    expect([sold.length, refused.length]).toEqual([50, 10]);
    expect(await inAccount((account) => account.get("inventory", "coffee")?.stock)).toBe(0);
    expect(await inAccount((account) => account.find("sales", { storeId: "s1" }).length)).toBe(50);
    const costs = instances.flatMap((instance) => instance.costs);
    expect(Math.max(...costs.map(({ changes }) => changes))).toBeGreaterThan(5);
  },
);

test("a server that has just begun sells many products with one look at Firestore", async () => {
  const { instances, inAccount, askAll } = await openShop(1, 1);
  const ids = Array.from({ length: 20 }, (_, place) => `p${place}`);
  await inAccount((account) => {
    for (const id of ids) account.set("inventory", id, { storeId: "s1", name: id, stock: 1 });
  });
  const items = ids.map((id) => ({ id, quantity: 1 }));
  const inventoryDeltas = ids.map((productId) => ({ productId, stockDelta: -1 }));
  const request = commit("all", { data: { id: "all", storeId: "s1", date: "2026-03-07", items } });
  await askAll("inventoryCommitMutation", { ...request, inventoryDeltas });
  // These are the products, the sale, its answer, the store's network, and whether the store is still open.
  expect(instances[0]?.costs).toEqual([{ changes: 1, trips: 1, reads: 24, writes: 23 }]);
});

test("two instances let one device in, and take one payment of a debt", async () => {
  const { instances, askAll } = await openShop(1, 2);
  const { qrPayload } =
    (await instances[0]?.call("profileInviteCreateQrSession", { ...place, adminProfileId: "p" })) ?? {};
  const token = String(qrPayload).split(":")[1];
  const devices = await Promise.allSettled(
    instances.map(({ call }, index) => {
      const request = { token, deviceId: `d${index}`, deviceRecoveryKey: "k".repeat(30) + index };
      return call("profileInviteRedeemQrSession", request, { uid: `device-${index}`, provider: "anonymous" });
    }),
  );
  expect(devices.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);

  const payment = {
    collectionName: "layaways",
    id: "credit",
    mode: "update",
    data: { remainingBalance: 20, updatedAt: "2" },
  };
  const precondition = { fieldEquals: { updatedAt: "1" } };
  const payments = await Promise.allSettled(
    instances.map(({ call }) => call("inventoryCommitMutation", commit(randomUUID(), { ...payment, precondition }))),
  );
  expect(payments.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  expect(await askAll("inventoryCommitMutation", sale("last"))).toMatchObject([
    { movedStock: true },
    { movedStock: true },
  ]);
});

test("whoever decides by a row that another server changes meanwhile decides anew", async () => {
  const firestore = openFirestore();
  const servers = [1, 2].map(() => startInstance(firestore, owner).database);
  const leave = (server: (typeof servers)[number] | undefined, person: string, other: string) =>
    server?.change((draft) => {
      const stays = draft.get<{ isHere: boolean }>("people", other)?.isHere ?? false;
      draft.set("people", person, { isHere: !stays });
      return stays;
    });
  for (const server of servers) {
    await server.change((draft) => {
      for (const person of ["ana", "eva"]) draft.set("people", person, { isHere: true });
    });
  }
  expect((await Promise.all([leave(servers[0], "ana", "eva"), leave(servers[1], "eva", "ana")])).sort()).toEqual([
    false,
    true,
  ]);
});

test("a sale counts once where Firestore's answer to its commit is lost", async () => {
  const { firestore, instances, inAccount } = await openShop(5, 1);
  const run = firestore.runTransaction.bind(firestore);
  vi.spyOn(firestore, "runTransaction").mockImplementationOnce(async (...change) => {
    await run(...change);
    throw Object.assign(new Error("The connection broke."), { code: 14 });
  });
  expect(await instances[0]?.call("inventoryCommitMutation", sale("one"))).toMatchObject({ movedStock: true });
  expect(await inAccount((account) => account.get("inventory", "coffee")?.stock)).toBe(4);
});

test("what one change can't keep is no other's loss, and is decided no second time", async () => {
  const { database } = startInstance(openFirestore(), owner);
  const add = (key: string, note: string) =>
    database.change((draft) => draft.set("notes", key, { note, count: draft.find("notes", {}).length }), "shop");
  // Random data can't be compressed.
  const noise = randomBytes(2_000_000).toString("base64");
  const [first, tooLarge, last] = await Promise.allSettled([add("a", "one"), add("b", noise), add("c", "two")]);
  expect([first?.status, tooLarge, last?.status]).toMatchObject([
    "fulfilled",
    { reason: { status: "INVALID_ARGUMENT" } },
    "fulfilled",
  ]);
  expect(await database.change((draft) => draft.find("notes", {}).map(([key]) => key))).toEqual(["a", "c"]);
});

test("a page is full as long as there are rows, whatever is over among them", async () => {
  const firestore = openFirestore();
  const { database } = startInstance(firestore, owner);
  const [past, future] = ["2020-01-01T00:00:00.000Z", "2999-01-01T00:00:00.000Z"];
  await database.change((draft) => {
    for (const key of ["a/1", "a/2", "a/3"]) draft.set("codes", key, { isOurs: true }, { until: past });
    for (const key of ["a.4", "a/5", "b"]) draft.set("codes", key, { isOurs: true }, { until: future });
  });
  const another = startInstance(firestore, owner).database;
  const read = (limit: number, after = "") =>
    another.change((draft) =>
      draft.findPage("codes", { isOurs: true }, { limit, after: { key: after } }).map(([key]) => key),
    );
  expect([await read(2), await read(2, "a/5")]).toEqual([["a.4", "a/5"], ["b"]]);
  // Firestore deletes rows by this field, which has to be a timestamp and not a text.
  const [code] = (await firestore.collection("server/codes/rows").get()).docs;
  expect(code?.get("until")).toEqual(Timestamp.fromDate(new Date(future)));
});

test("what Firestore takes for no name is nobody's row", async () => {
  const { database } = startInstance(openFirestore(), owner);
  for (const key of ["__secret__", "x".repeat(2_000)]) {
    expect(await database.change((draft) => draft.get("tickets", key))).toBeUndefined();
    await expect(database.change((draft) => draft.set("tickets", key, {}))).rejects.toMatchObject({
      status: "INVALID_ARGUMENT",
    });
  }
});

test("a row that is too long for a document is kept shorter", async () => {
  const firestore = openFirestore();
  const names = Array.from({ length: 100_000 }, (_, place) => `Producto ${place}`);
  await startInstance(firestore, owner).database.change((draft) => draft.set("results", "one", { names }));
  const { database } = startInstance(firestore, owner);
  expect(await database.change((draft) => draft.get("results", "one"))).toEqual({ names });
});
