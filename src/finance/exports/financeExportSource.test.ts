/*
 * Feeds the loader with small lists in place of the device and the cloud and checks which version
 * of each record survives. Order matters in the comparisons: a record keeps its first place even
 * when a later list replaces its contents.
 */
import { expect, test } from "vitest";
import { loadFinanceExportSource } from "./financeExportSource";

/**
 * Each record stands for one case: "b" waits to be sent, "gone" is missing from the cloud, "other"
 * belongs to another store, "debt" exists only here, and "old" was restored from a backup.
 */
const held: Partial<Record<string, object[]>> = {
  sales: [
    { id: "a", total: 1 },
    { id: "b", total: 2, localFirst: { pendingSync: true } },
    { id: "gone", total: 3 },
    { id: "other", storeId: "s2" },
  ],
  salesPending: [{ id: "new", total: 4 }],
  finances: [
    { id: "debt", localOnly: true },
    { id: "old", amount: 1, localFirst: { status: "local_only", restored: true } },
  ],
};
const readLocal = async (name: string) => held[name] ?? [];
const inCloud: Partial<Record<string, object[]>> = {
  sales: [
    { id: "b", total: 20 },
    { id: "a", total: 10 },
  ],
  finances: [{ id: "old", amount: 9 }],
};

test("the cloud's records count, except where the device knows better or knows them alone", async () => {
  const readRemote = async (name: string) => ({ complete: true, rows: inCloud[name] ?? [] });
  const { sales, finances, source } = await loadFinanceExportSource({ storeId: "s1", readLocal, readRemote });
  // The cloud sets the order, b before a. The device's b replaces 20 with 2 because it's still
  // unsent, while "gone" has no such mark and is dropped.
  expect(sales.map(({ id, total }) => [id, total])).toEqual([
    ["b", 2],
    ["a", 10],
    ["new", 4],
  ]);
  // A restored copy can't replace a record that isn't restored, so "old" keeps the cloud's 9. The
  // debt is added as the device has it.
  expect(finances.map(({ id, amount }) => [id, amount])).toEqual([
    ["old", 9],
    ["debt", undefined],
  ]);
  expect(source).toBe("Nube y operaciones locales pendientes");
});

test("without the cloud the device has to do, with what the page shows", async () => {
  const current = { sales: [{ id: "a", total: 5 }] };
  const { sales, source } = await loadFinanceExportSource({ storeId: "s1", readLocal, current });
  expect(sales.map(({ id }) => id)).toEqual(["a", "b", "gone", "new"]);
  // The records in memory are merged after the stored ones, so 5 replaces 1.
  expect(sales[0]?.total).toBe(5);
  expect(source).toMatch(/^Registros locales/);
});

test("what was paid on credit since its order was made is exported, too, while both wait for the cloud", async () => {
  const [taken, paid] = ["2026-03-07T09:00:00.000Z", "2026-03-07T11:00:00.000Z"];
  const order = { id: "o", layawayPaidAmount: 0, updatedAt: taken, localFirst: { pendingSync: true } };
  // The pending copy is older than the listed order. Merged last, it would set the paid amount
  // back to 0 if it weren't dropped first.
  const lists: Partial<Record<string, object[]>> = {
    orders: [{ ...order, layawayPaidAmount: 1_000, updatedAt: paid }],
    ordersPending: [order],
  };
  const sources = { storeId: "s1", readLocal: async (name: string) => lists[name] ?? [] };
  const readRemote = async () => ({ complete: true, rows: [] });
  // Without the cloud the listed order counts anyway; with an empty cloud it's kept for its
  // pending mark.
  for (const request of [sources, { ...sources, readRemote }]) {
    const { orders } = await loadFinanceExportSource(request);
    expect(orders).toMatchObject([{ layawayPaidAmount: 1_000 }]);
  }
});

test("an answer that isn't whole is none", async () => {
  // An empty list alone would look like a store without records, so `complete` has to decide.
  const readRemote = async () => ({ complete: false, rows: [] });
  await expect(loadFinanceExportSource({ storeId: "s1", readLocal, readRemote })).rejects.toThrow(
    "finance-export-incomplete-read",
  );
  await expect(loadFinanceExportSource({ storeId: "", readLocal })).rejects.toThrow("finance-export-store-required");
});
