// @vitest-environment jsdom
import "fake-indexeddb/auto";
import type { DocumentReference } from "firebase/firestore";
import { beforeEach, expect, test, vi } from "vitest";

const deleteDoc = vi.hoisted(() => vi.fn<(reference: DocumentReference) => Promise<void>>());
vi.mock("firebase/firestore", async (original) => ({
  ...(await original<object>()),
  runTransaction: async (_cloud: unknown, work: (transaction: object) => Promise<void>) => {
    let deletion: Promise<void> | undefined;
    await work({ delete: (reference: DocumentReference) => (deletion = deleteDoc(reference)) });
    await deletion;
  },
}));
const { clearAccountLocalData, deleteCollectionRefs, getStoreIdList } = await import("./accountRemoval");
const { deleteStoreRecords } = await import("./deleteStoreRecords");
const { purgeCachedStoreScopedRecords } = await import("../../local-first/recordCache");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { listLocalDbRecords, putLocalDbRecords } = await import("../../local-first/localDatabase");

beforeEach(() => {
  vi.restoreAllMocks();
  deleteDoc.mockReset().mockResolvedValue(undefined);
});

const sales = Array.from({ length: 120 }, (_, index) => ({ collectionName: "sales", id: `v${index}` }));

test("records go fifty at a time, each once, from the account that asked", async () => {
  setAccountDataOwner("ana");
  let [running, most] = [0, 0];
  deleteDoc.mockImplementation(async () => {
    most = Math.max(most, ++running);
    setAccountDataOwner("eva");
    await Promise.resolve();
    running--;
  });
  await expect(deleteCollectionRefs([...sales, ...sales.slice(0, 5)])).resolves.toBe(120);
  expect(most).toBe(50);
  const paths = deleteDoc.mock.calls.map(([{ path }]) => path);
  expect(new Set(paths).size).toBe(120);
  expect(paths.every((path) => path.startsWith("artifacts/QUORVI/accounts/ana/"))).toBe(true);
});

test("a refused deletion is told, and no others follow", async () => {
  deleteDoc.mockRejectedValueOnce(new Error("permission-denied"));
  await expect(deleteCollectionRefs(sales)).rejects.toThrow("permission-denied");
  expect(deleteDoc).toHaveBeenCalledTimes(50);
});

test("when the deletion breaks off, the device too loses what went, and nothing else", async () => {
  await putLocalDbRecords(
    "sales",
    sales.map(({ id }) => ({ id, storeId: "s1" })),
  );
  deleteDoc.mockRejectedValueOnce(new Error("unavailable"));
  const onRecordsDeleted = vi.fn();
  await expect(deleteStoreRecords({ onRecordsDeleted }, "s1", sales)).rejects.toThrow("unavailable");
  expect(onRecordsDeleted).toHaveBeenCalledWith("s1", sales.slice(1, 50));
  const kept = (await listLocalDbRecords("sales")).map(({ id }) => id);
  expect(kept.sort()).toEqual([sales[0], ...sales.slice(50)].map((sale) => sale?.id).sort());
  await purgeCachedStoreScopedRecords("s1");
});

test("without a network nothing is deleted, and nobody waits", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await expect(deleteCollectionRefs(sales)).rejects.toThrow("Sin conexión");
  expect(deleteDoc).not.toHaveBeenCalled();
});

test("a device forgets the account that is gone, and only that", async () => {
  const kept = ["quorvi-language", "velm-active-store-eva", "velm-profile-locked-eva-s9"];
  const gone = ["velm-active-store-ana", "velm-last-profile-ana-s7", "quorvi-dev-presence-ana", "guide-seen-s1"];
  for (const key of [...kept, ...gone]) localStorage.setItem(key, "1");
  await putLocalDbRecords("sales", [
    { id: "v1", storeId: "s1" },
    { id: "v9", storeId: "s9" },
  ]);

  const storeIds = getStoreIdList([{ id: "s1" }, "s1", { storeId: "s2" }, {}, null]);
  expect(storeIds).toEqual(["s1", "s2"]);
  await expect(clearAccountLocalData("ana", storeIds)).resolves.toEqual({ removed: gone.length });
  expect(kept.every((key) => localStorage.getItem(key) === "1")).toBe(true);
  expect(await listLocalDbRecords("sales")).toMatchObject([{ id: "v9" }]);
});
