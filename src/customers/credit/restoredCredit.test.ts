import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { runOutboxSync } from "../../local-first/outboxRunner";
import { markRestored } from "../../local-first/recordStamps";
import { type ReturningCollection, sendRestoredRecords } from "../../local-first/restoredRecords";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { createLocalPayments } from "./localPayments";

const { session, cloud } = await openTestShop();
const { posOutboxHandlers } = await import("../../pos/sync/posOutboxHandlers");
const { layawayPaymentOutboxHandlers } = await import("../sync/layawayPaymentSync");
const beginLocalChange = () => ({
  storeId: "s1",
  author: {},
  show: vi.fn(),
  async sendRestored(collection: ReturningCollection, record: { id: string }) {
    return (await sendRestoredRecords([{ collection, record }], "s1", {})).length > 0;
  },
});
const { saveLocalLayawayPayment, saveLocalLayawayPaymentRemoval } = createLocalPayments({ beginLocalChange });

/** Rosa bought two coffees on credit and has paid 40 of 100. A backup has restored the credit and its order. */
async function bringBack(id: string): Promise<{ layaway: StoreRow; relatedOrder: StoreRow }> {
  const items = [{ id: "coffee", productId: "coffee", quantity: 2 }];
  const balance = { total: 100, paidAmount: 40, remainingBalance: 60, payments: [{ id: "first", amount: 40 }] };
  const layaway = { ...balance, id, storeId: "s1", orderId: `${id}-order`, items, status: "con_saldo" };
  const order = { id: `${id}-order`, storeId: "s1", layawayId: id, items, status: "con_saldo" };
  return {
    layaway: await putLocalDbRecord("layaways", markRestored(layaway)),
    relatedOrder: await putLocalDbRecord("orders", markRestored(order)),
  };
}

const buildPayment = (clientMutationId: string, amount: number) => {
  return { clientMutationId, amount, date: new Date().toISOString(), type: "capital" } as const;
};

function send(): Promise<object> {
  const handlers = joinOutboxHandlers([posOutboxHandlers, layawayPaymentOutboxHandlers], session);
  return runOutboxSync({ storeId: "s1", handlers });
}

test("credit that came back is in the cloud with its first payment, and takes no stock again", async () => {
  await cloud((store) => store.set("inventory", "coffee", { storeId: "s1", name: "Café", stock: 8 }));
  const credit = await bringBack("rosa");
  const payment = buildPayment("payment", 25);
  await saveLocalLayawayPayment({ ...credit, payment });
  await saveLocalLayawayPaymentRemoval({ ...credit, removedPayment: payment, paymentKey: "payment" });
  await saveLocalLayawayPayment({ ...credit, payment: buildPayment("next", 60) });
  expect(await send()).toMatchObject({ failed: 0, conflicts: 0 });

  const paid = { paidAmount: 100, remainingBalance: 0, payments: [{ amount: 40 }, { amount: 60 }], status: "paid" };
  expect(await cloud((store) => store.get("layaways", "rosa"))).toMatchObject(paid);
  expect(await cloud((store) => store.get("orders", "rosa-order"))).toMatchObject({ status: "paid" });
  expect(await getLocalDbRecord("layaways", "rosa")).toMatchObject({ ...paid, localFirst: { status: "synced" } });
  expect(await cloud((store) => store.get("inventory", "coffee"))).toMatchObject({ stock: 8 });
});

test("where another device has sent it first, the payment adds to what was paid there", async () => {
  const credit = await bringBack("luis");
  const there = { paidAmount: 70, remainingBalance: 30, payments: [{ amount: 40 }, { amount: 30 }] };
  await cloud((store) => store.set("layaways", "luis", { ...credit.layaway, ...there }));
  await saveLocalLayawayPayment({ ...credit, payment: buildPayment("luis", 10) });
  expect(await send()).toMatchObject({ failed: 0, conflicts: 0 });
  expect(await cloud((store) => store.get("layaways", "luis"))).toMatchObject({ paidAmount: 80, remainingBalance: 20 });
});

test("credit that an earlier version still has to send together with its order arrives too", async () => {
  const { layaway, relatedOrder: order } = await bringBack("ines");
  const change = { storeId: "s1", entityType: "layaway", operationType: "create", entityId: "ines" } as const;
  await enqueueOutboxOperation({ ...change, payload: { isRestored: true, layaway, order } });
  expect(await send()).toMatchObject({ synced: 1 });
  expect(await cloud((store) => store.get("layaways", "ines"))).toMatchObject({ remainingBalance: 60 });
  expect(await cloud((store) => store.get("orders", "ines-order"))).toMatchObject({ layawayId: "ines" });
});
