import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

const DAY_MS = 86_400_000;
const before = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();
const sold = (days: number) => {
  const [date, bill] = [before(days), { storeId: "s1", paymentMethod: "Efectivo", customerName: "Eva Ruiz" }];
  return { ...bill, date, updatedAt: date };
};

test("a restaurant's collections are added up, a thousand at most and without names", async () => {
  const owner = await connectClient(backend, { email: "restaurant@quorvi.test" });
  const ownerUid = owner.uid;
  const ask = async (request: PlainRecord = {}) => {
    const call = httpsCallable<PlainRecord, { export: PlainRecord }>(owner.functions, "restaurantAccountingExport");
    return (await call({ ownerUid, storeId: "s1", periodDays: 30, ...request })).data.export;
  };
  await withStore(backend, ownerUid, (account) => {
    account.set("stores", "s1", { name: "Fonda Alma", businessType: "restaurant", restaurant: { enabled: true } });
    account.set("sales", "v1", { ...sold(1), total: 20_000, restaurantSource: "table", orderId: "o1" });
    account.set("orders", "o1", { ...sold(1), total: 20_000, saleId: "v1" });
    const dinner = `${before(2).slice(0, 10)}T02:30:43.000Z`;
    account.set("orders", "o2", { ...sold(2), date: dinner, total: 15_000 });
    account.set("sales", "v2", { ...sold(60), total: 9_000, updatedAt: before(0) });
    account.set("sales", "void", { ...sold(1), total: 7_000, status: "canceled" });
  });
  const prepared = await ask();
  expect(prepared).toMatchObject({
    rows: [
      { saleId: "v1", channel: "table", payments: [{ method: "Efectivo", amount: 20_000 }] },
      { total: 15_000, occurredAt: `${before(3).slice(0, 10)}T21:30:43-05:00` },
    ],
    totals: { saleCount: 2, total: 35_000, netCollected: 35_000 },
    coverage: { truncated: false, includedCount: 2 },
  });
  expect(JSON.stringify(prepared)).not.toContain("Eva");
  expect(await ask({ periodDays: 90 })).toMatchObject({ totals: { saleCount: 3 } });

  const check = { restaurantAccountId: "o9", restaurantCheckId: "guest-Eva", paymentMethod: "Efectivo" };
  await withStore(backend, ownerUid, (account) => {
    account.set("sales", "c1", { ...sold(0), ...check, total: 30_000, returnedAmount: 5_000, tipAmount: 2_000 });
    account.set("sales", "c2", { ...sold(0), ...check, total: 10_000 });
  });
  const { rows } = (await ask()) as { rows: PlainRecord[] };
  const checks = rows.filter(({ saleId }) => ["c1", "c2"].includes(String(saleId)));
  expect(checks).toHaveLength(2);
  expect(new Set(checks.map(({ checkReference }) => checkReference)).size).toBe(1);
  expect(JSON.stringify(checks)).not.toContain("Eva");
  const paid = { total: 35_000, refundedAmount: 5_000, netCollected: 30_000, tipAmount: 2_000 };
  expect(checks).toContainEqual(
    expect.objectContaining({ ...paid, payments: [{ method: "Efectivo", amount: 30_000 }] }),
  );
  await expect(ask({ periodDays: 7 })).rejects.toMatchObject({ code: "functions/invalid-argument" });

  await withStore(backend, ownerUid, (account) => {
    for (let number = 0; number < 1_000; number++) account.set("sales", `n${number}`, { ...sold(0), total: 1 });
  });
  expect(await ask()).toMatchObject({ totals: { saleCount: 1_000, total: 1_000 }, coverage: { truncated: true } });
  await owner.close();
});
