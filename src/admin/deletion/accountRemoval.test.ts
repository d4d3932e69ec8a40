// @vitest-environment jsdom
import "fake-indexeddb/auto";
import type { DocumentReference } from "firebase/firestore";
import { beforeEach, expect, test, vi } from "vitest";

const deleteDocs = vi.hoisted(() => vi.fn<(places: DocumentReference[]) => Promise<void>>());
vi.mock("firebase/firestore", async (original) => ({
  ...(await original<object>()),
  runTransaction: async (_cloud: unknown, work: (transaction: object) => Promise<void>) => {
    const places: DocumentReference[] = [];
    await work({ delete: (place: DocumentReference) => places.push(place) });
    await deleteDocs(places);
  },
}));
const { clearAccountLocalData, deleteCollectionRefs, getStoreIdList } = await import("./accountRemoval");
const { deleteStoreRecords } = await import("./deleteStoreRecords");
const { purgeCachedStoreScopedRecords } = await import("../../local-first/recordCache");
const { getPremiumBuilderHistoryKey, keepDesign, readKeptDesigns } = await import(
  "../../online-store/builder/drafts/keptDesigns"
);
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { listLocalDbRecords, putLocalDbRecords } = await import("../../local-first/localDatabase");

beforeEach(() => {
  vi.restoreAllMocks();
  deleteDocs.mockReset().mockResolvedValue(undefined);
});

const sales = Array.from({ length: 450 }, (_, index) => ({ collectionName: "sales", id: `v${index}` }));

test("records go in groups, each once, from the account that asked", async () => {
  setAccountDataOwner("ana");
  deleteDocs.mockImplementation(async () => setAccountDataOwner("eva"));
  await expect(deleteCollectionRefs([...sales, ...sales.slice(0, 5)])).resolves.toBe(450);
  const groups = deleteDocs.mock.calls.map(([places]) => places.map(({ path }) => path));
  expect(groups.map(({ length }) => length)).toEqual([200, 200, 50]);
  expect(new Set(groups.flat()).size).toBe(450);
  expect(groups.flat().every((path) => path.startsWith("artifacts/QUORVI/accounts/ana/"))).toBe(true);
});

test("when the deletion breaks off, no others follow, and the device too loses what went, and nothing else", async () => {
  await putLocalDbRecords(
    "sales",
    sales.map(({ id }) => ({ id, storeId: "s1" })),
  );
  deleteDocs.mockResolvedValueOnce().mockRejectedValueOnce(new Error("unavailable"));
  const onRecordsDeleted = vi.fn();
  await expect(deleteStoreRecords({ onRecordsDeleted }, "s1", sales)).rejects.toThrow("unavailable");
  expect(deleteDocs).toHaveBeenCalledTimes(2);
  expect(onRecordsDeleted).toHaveBeenCalledWith("s1", sales.slice(0, 200));
  const kept = (await listLocalDbRecords("sales")).map(({ id }) => id);
  expect(kept.sort()).toEqual(
    sales
      .slice(200)
      .map(({ id }) => id)
      .sort(),
  );
  await purgeCachedStoreScopedRecords("s1");
});

test("without a network nothing is deleted, and nobody waits", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await expect(deleteCollectionRefs(sales)).rejects.toThrow("Sin conexión");
  expect(deleteDocs).not.toHaveBeenCalled();
});

test("a device forgets the account that is gone, and only that", async () => {
  const kept = ["quorvi-language", "velm-active-store-eva", "velm-profile-locked-eva-s9"];
  const gone = ["velm-active-store-ana", "velm-last-profile-ana-s7", "quorvi-dev-presence-ana", "guide-seen-s1"];
  for (const key of [...kept, ...gone]) localStorage.setItem(key, "1");
  await putLocalDbRecords("sales", [
    { id: "v1", storeId: "s1" },
    { id: "v9", storeId: "s9" },
  ]);

  for (const storeId of ["s1", "s9"]) {
    await keepDesign(getPremiumBuilderHistoryKey(storeId), { id: "d1", createdAt: "2026-03-05" });
  }

  const storeIds = getStoreIdList([{ id: "s1" }, "s1", { storeId: "s2" }, {}, null]);
  expect(storeIds).toEqual(["s1", "s2"]);
  await expect(clearAccountLocalData("ana", storeIds)).resolves.toEqual({ removed: gone.length });
  expect(kept.every((key) => localStorage.getItem(key) === "1")).toBe(true);
  expect(await listLocalDbRecords("sales")).toMatchObject([{ id: "v9" }]);
  expect(await readKeptDesigns(getPremiumBuilderHistoryKey("s1"))).toEqual([]);
  expect(await readKeptDesigns(getPremiumBuilderHistoryKey("s9"))).toHaveLength(1);
});
