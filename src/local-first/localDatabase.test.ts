import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { openDB } from "idb";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";

const PRODUCTS = [
  { id: "coffee", storeId: "centro", stock: 8 },
  { id: "sugar", storeId: "norte", stock: 3 },
];

/** Everything anew, as in a page that was just opened. */
async function openPage() {
  vi.resetModules();
  const [database, transactions, connection, health, markers] = await Promise.all([
    import("./localDatabase"),
    import("./localTransaction"),
    import("./localDatabaseConnection"),
    import("./storageHealth"),
    import("./deviceMarkers"),
  ]);
  return { ...database, ...transactions, ...connection, ...health, ...markers };
}

let page: Awaited<ReturnType<typeof openPage>>;

beforeEach(async () => {
  vi.stubGlobal("indexedDB", new IDBFactory());
  vi.spyOn(console, "warn").mockImplementation(() => {});
  page = await openPage();
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

describe.each(["on the device", "in memory"])("%s", (place) => {
  beforeEach(() => {
    if (place === "in memory") vi.stubGlobal("indexedDB", undefined);
  });

  test("records are copies, found by name, by shop and by condition", async () => {
    const tea = { id: "tea", storeId: "centro", stock: 5, tags: ["aroma"] };
    await page.putLocalDbRecords("inventory", PRODUCTS);
    const stored = await page.putLocalDbRecord("inventory", tea);
    tea.tags.push("changed");
    stored.tags.push("changed");
    const found = await page.getLocalDbRecord<typeof tea>("inventory", "tea");
    expect(found?.tags).toEqual(["aroma"]);
    found?.tags.push("changed");

    const inCentro = await page.listLocalDbRecordsByIndex<typeof tea>("inventory", " storeId ", "centro");
    expect(inCentro.find(({ id }) => id === "tea")?.tags).toEqual(["aroma"]);
    expect(inCentro).toHaveLength(2);
    expect(await page.listLocalDbRecordsByIndex("inventory", " ", "centro")).toEqual([]);
    expect(await page.listLocalDbRecordsByIndex("inventory", "id", "coffee")).toEqual([PRODUCTS[0]]);
    expect(await page.getLocalDbRecord("inventory", "")).toBeNull();
  });

  test("a product that was stored with an empty place in a list comes out without it, however it is read", async () => {
    const damaged = {
      id: "tea",
      storeId: "centro",
      stockLots: [null, { id: "may" }],
      variants: [{ barcodes: "none" }],
    };
    const sound = { id: "tea", storeId: "centro", stockLots: [{ id: "may" }], variants: [{}] };
    await page.putLocalDbRecords("inventory", [damaged]);
    const sold = await page.writeLocalDb(["inventory", "sales"], (transaction) => transaction.get("inventory", "tea"));
    expect(sold).toEqual(sound);
    expect(await page.listLocalDbRecords("inventory")).toEqual([sound]);
    const read = page.readLocalDb(["inventory"], (transaction) => transaction.listBetween("inventory", "a", "z"));
    expect(await read).toEqual([sound]);
  });

  test("updates and conditional deletes decide on what is stored", async () => {
    await page.putLocalDbRecords("inventory", PRODUCTS);
    const takeOne = vi.fn((product) => (product.stock > 3 ? { ...product, stock: product.stock - 1 } : null));
    const updates = ["coffee", "coffee", "sugar", "tea", ""].map((id) =>
      page.updateLocalDbRecord("inventory", id, takeOne),
    );
    expect((await Promise.all(updates)).map((product) => product?.stock)).toEqual([
      7,
      6,
      undefined,
      undefined,
      undefined,
    ]);
    expect(takeOne).toHaveBeenCalledTimes(3);

    const isEmpty = vi.fn((product) => !product);
    expect(await page.deleteLocalDbRecord("inventory", "coffee", isEmpty)).toBe(false);
    expect(await page.deleteLocalDbRecord("inventory", "tea", isEmpty)).toBe(true);
    expect(await page.deleteLocalDbRecord("inventory", "sugar")).toBe(true);
    expect(await page.deleteLocalDbRecord("inventory", "")).toBe(false);
    expect((await page.listLocalDbRecords("inventory")).map(({ id }) => id)).toEqual(["coffee"]);
  });

  test("a commit over several stores is kept whole or not at all", async () => {
    const sell = (operation: object) =>
      page.writeLocalDb(["sales", "outbox"], async (transaction) => {
        await transaction.put("sales", { id: "sale", total: 17_500 });
        if (!("clientMutationId" in operation)) throw new Error("nothing to send");
        await transaction.put("outbox", operation);
      });
    await expect(sell({})).rejects.toThrow("nothing to send");
    expect(await page.getLocalDbRecord("sales", "sale")).toBeNull();
    await sell({ clientMutationId: "sale-1" });
    expect(await page.getLocalDbRecord("sales", "sale")).toMatchObject({ total: 17_500 });
    expect(await page.getLocalDbRecord("outbox", "sale-1")).not.toBeNull();
  });

  test("a record that can't be kept ends its commit, also when nobody waits for that record", async () => {
    const selling = page.writeLocalDb(["sales", "inventory"], async (transaction) => {
      void transaction.put("inventory", { id: "coffee", stock: () => 7 });
      await transaction.put("sales", { id: "sale" });
    });
    await expect(selling).rejects.toThrow("could not be cloned");
    expect(await page.getLocalDbRecord("sales", "sale")).toBeNull();
  });

  test("what names no store or no record is refused, with the whole list", async () => {
    await expect(page.listLocalDbRecords("profiles" as "sales")).rejects.toThrow(
      "local-first-store-not-supported:profiles",
    );
    await expect(page.putLocalDbRecords("inventory", [...PRODUCTS, { id: "" }])).rejects.toThrow(
      "local-first-record-missing-key:inventory:id",
    );
    expect(await page.listLocalDbRecords("inventory")).toEqual([]);
    expect(await page.putLocalDbRecords("inventory", [])).toEqual([]);
  });

  test("the device notes which version of Quorvi it last worked with", async () => {
    expect(await page.ensureLocalSchemaMarker()).toEqual({ migrated: true, schemaVersion: 9 });
    expect(await page.ensureLocalSchemaMarker()).toEqual({ migrated: false, schemaVersion: 9 });
    const changes = [];
    for (const version of ["1.0.0", "1.0.0", " 1.1.0 ", ""]) changes.push(await page.recordLocalAppVersion(version));
    expect(changes.map(({ changed }) => changed)).toEqual([false, false, true, false]);
    expect(changes[2]).toMatchObject({ previousVersion: "1.0.0", currentVersion: "1.1.0" });
  });
});

test("without a database the shell learns that nothing outlives the page", async () => {
  vi.stubGlobal("indexedDB", undefined);
  await page.putLocalDbRecord("sales", { id: "sale" });
  expect(page.useStorageHealth.getState().problem).toBe("memory-only");
  expect(await page.openLocalDb()).toBeNull();
});

test("an older database keeps its records and gains what it lacks", async () => {
  const older = await openDB("quorvi-local-first", 8, {
    upgrade: (database) => database.createObjectStore("outbox", { keyPath: "clientMutationId" }),
  });
  await older.put("outbox", { clientMutationId: "sale-1", storeId: "centro", status: "pending" });
  older.close();
  expect(await page.listLocalDbRecordsByIndex("outbox", "status", "pending")).toHaveLength(1);
  const database = await page.openLocalDb();
  expect(database?.objectStoreNames).toHaveLength(35);
  expect([...(database?.transaction("outbox").store.indexNames ?? [])]).toEqual([
    "idempotencyKey",
    "status",
    "storeId",
  ]);
});

test("a newer version that another page brings can open at once, and both go on working", async () => {
  await page.putLocalDbRecord("sales", { id: "sale" });
  const newer = await openDB("quorvi-local-first", 10);
  expect(newer.version).toBe(10);
  expect(await page.getLocalDbRecord("sales", "sale")).toEqual({ id: "sale" });
  await page.putLocalDbRecord("sales", { id: "later" });
  expect(await newer.getAllKeys("sales")).toEqual(["later", "sale"]);
  expect(page.useStorageHealth.getState().problem).toBeNull();
  newer.close();
});

test("an opening that failed is tried again", async () => {
  vi.spyOn(indexedDB, "open").mockImplementationOnce(() => {
    throw new DOMException("Internal error", "UnknownError");
  });
  await expect(page.getLocalDbRecord("sales", "sale")).rejects.toThrow("Internal error");
  expect(page.useStorageHealth.getState().problem).toBe("unavailable");
  expect(await page.getLocalDbRecord("sales", "sale")).toBeNull();
  expect(page.useStorageHealth.getState().problem).toBeNull();
});

test("a browser that blocks all storage is told apart from a database that doesn't open", async () => {
  const refuse = () => {
    throw new DOMException("Denied", "SecurityError");
  };
  vi.spyOn(indexedDB, "open").mockImplementationOnce(refuse);
  const offered = Object.getOwnPropertyDescriptor(globalThis, "localStorage");
  Object.defineProperty(globalThis, "localStorage", { configurable: true, get: refuse });
  try {
    await expect(page.getLocalDbRecord("sales", "sale")).rejects.toThrow("Denied");
  } finally {
    if (offered) Object.defineProperty(globalThis, "localStorage", offered);
    else Reflect.deleteProperty(globalThis, "localStorage");
  }
  expect(page.useStorageHealth.getState().problem).toBe("refused");
  expect(await page.getLocalDbRecord("sales", "sale")).toBeNull();
  expect(page.useStorageHealth.getState().problem).toBeNull();
});

test("a connection that the browser closed behind a sleeping page is opened again", async () => {
  await page.putLocalDbRecord("sales", { id: "sale" });
  (await page.openLocalDb())?.close();
  expect(await page.getLocalDbRecord("sales", "sale")).toEqual({ id: "sale" });
});

test("a database that Safari has lost asks for a new page, and its records don't pass for missing", async () => {
  await page.putLocalDbRecord("sales", { id: "sale" });
  const lose = () => {
    throw new DOMException("Connection to Indexed Database server lost. Refresh the page to try again", "UnknownError");
  };
  vi.stubGlobal("structuredClone", lose);
  await expect(page.listLocalDbRecords("sales")).rejects.toThrow("server lost");
  expect(page.useStorageHealth.getState().problem).toBeNull();

  page.forgetConnection();
  vi.spyOn(indexedDB, "open").mockImplementation(lose);
  await expect(page.listLocalDbRecords("sales")).rejects.toThrow("server lost");
  expect(page.useStorageHealth.getState().problem).toBe("lost");
});

test("a full disk fails the write, keeps what was there, and is said until there is room again", async () => {
  await page.putLocalDbRecord("sales", { id: "sale", total: 1 });
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("No room", "QuotaExceededError");
  });
  await expect(page.putLocalDbRecord("sales", { id: "sale", total: 2 })).rejects.toThrow("No room");
  expect(page.useStorageHealth.getState().problem).toBe("full");
  full.mockRestore();
  expect(await page.getLocalDbRecord("sales", "sale")).toEqual({ id: "sale", total: 1 });
  await page.putLocalDbRecord("sales", { id: "sale", total: 2 });
  expect(page.useStorageHealth.getState().problem).toBeNull();
});

test("a damaged record hides no other, and can be written anew", async () => {
  const sales = ["a", "b", "c", "d"].map((id) => ({ id, storeId: "centro", total: 1 }));
  await page.putLocalDbRecords("sales", sales);
  const copy = structuredClone;
  vi.stubGlobal("structuredClone", (value: unknown) => {
    if (Object(value).id === "c" && Object(value).total === 1) throw new DOMException("Failed to read", "DataError");
    return copy(value);
  });
  const readable = await page.listLocalDbRecordsByIndex("sales", "storeId", "centro");
  expect(readable.map(({ id }) => id)).toEqual(["a", "b", "d"]);
  expect(page.useStorageHealth.getState().problem).toBe("damaged-record");

  const repaired = page.writeLocalDb(["sales"], async (transaction) => {
    const stored = await transaction.get("sales", "c");
    if (!stored) await transaction.put("sales", { id: "c", storeId: "centro", total: 2 });
  });
  await repaired;
  expect(await page.listLocalDbRecords("sales")).toHaveLength(4);
});

test("money and stock are written through to the disk", async () => {
  const begin = vi.spyOn(IDBDatabase.prototype, "transaction");
  await page.putLocalDbRecord("settings", { key: "theme" });
  await page.writeLocalDb(["settings", "sales"], (transaction) => transaction.put("sales", { id: "sale" }));
  expect(begin.mock.calls.map(([, , options]) => options?.durability)).toEqual(["relaxed", "strict"]);
});
