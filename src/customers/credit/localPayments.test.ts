import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { runOutboxSync } = await import("../../local-first/outboxRunner");
const { joinOutboxHandlers } = await import("../../local-first/sync/outboxHandlerTable");
const { layawayPaymentOutboxHandlers } = await import("../sync/layawayPaymentSync");
const { createLocalPayments } = await import("./localPayments");

const show = vi.fn();
const { saveLocalLayawayPayment, saveLocalLayawayPaymentRemoval } = createLocalPayments({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show, sendRestored: async () => false }),
});
const handlers = joinOutboxHandlers([layawayPaymentOutboxHandlers], session);
const sync = () => runOutboxSync({ storeId: "s1", handlers });

let credits = 0;
let layaway: StoreRow;
let relatedOrder: StoreRow;
beforeEach(async () => {
  const id = `credit-${++credits}`;
  layaway = { id, storeId: "s1", total: 100, remainingBalance: 100, orderId: `${id}-order`, payments: [] };
  relatedOrder = { id: `${id}-order`, storeId: "s1", status: "delivered" };
  await cloud((store) => {
    store.set("layaways", id, layaway);
    store.set("orders", relatedOrder.id, relatedOrder);
  });
  await putLocalDbRecord("layaways", layaway);
  await putLocalDbRecord("orders", relatedOrder);
});

const pay = (clientMutationId: string, amount: number) =>
  saveLocalLayawayPayment({ layaway, relatedOrder, payment: { clientMutationId, amount, date: "2026-03-05" } });
const onDevice = () => getLocalDbRecord("layaways", layaway.id);
const inCloud = () => cloud((store) => store.get("layaways", layaway.id));

/** Runs a synchronisation in which something happens just before its first change reaches the cloud. */
function syncWhile(happens: () => Promise<void>) {
  const beforeFirst = vi.fn(async () => {}).mockImplementationOnce(happens);
  const send: (typeof handlers)[string] = async (payment) => {
    await beforeFirst();
    return handlers["layaway:payment"]?.(payment) ?? {};
  };
  return runOutboxSync({ storeId: "s1", handlers: { "layaway:payment": send } });
}

test("two payments without a network are both shown, and both reach the cloud", async () => {
  await pay("first", 30);
  // The page still shows the record from before the first payment.
  const { queued, order } = await pay("second", 70);
  expect(queued).toBe(true);
  expect(order).toMatchObject({ status: "paid", layawayRemainingBalance: 0 });
  expect(show).toHaveBeenCalledWith("layaways", expect.objectContaining({ remainingBalance: 0, status: "paid" }));
  expect(await pay("second", 70)).toMatchObject({ queued: false, layaway: { remainingBalance: 0 } });
  await expect(pay("third", 1)).rejects.toThrow("El abono no puede superar el saldo pendiente.");

  // The first payment fails for a moment. The second one has to wait for it, and the device keeps both.
  const broken = syncWhile(() => Promise.reject(new Error("unavailable")));
  expect(await broken).toMatchObject({ synced: 0, failed: 2 });
  expect(await onDevice()).toMatchObject({ remainingBalance: 0, localFirst: { pendingSync: true } });
  expect(await sync()).toMatchObject({ synced: 2, conflicts: 0, failed: 0 });
  const paid = { remainingBalance: 0, paidAmount: 100, payments: [{ amount: 30 }, { amount: 70 }] };
  expect(await inCloud()).toMatchObject(paid);
  expect(await onDevice()).toMatchObject({ ...paid, localFirst: { status: "synced" } });
});

test("a payment that was removed before it was sent is never sent", async () => {
  await pay("mistake", 30);
  const removedPayment = { clientMutationId: "mistake", amount: 30, date: "2026-03-05" };
  const removal = { layaway, relatedOrder, removedPayment };
  await expect(saveLocalLayawayPaymentRemoval({ ...removal, paymentKey: "" })).rejects.toThrow(
    "Pago local invalido para eliminar.",
  );
  await saveLocalLayawayPaymentRemoval({ ...removal, paymentKey: "mistake" });
  expect(await onDevice()).toMatchObject({ remainingBalance: 100, payments: [] });
  expect(await sync()).toMatchObject({ synced: 1, conflicts: 0, failed: 0 });
  expect(await inCloud()).toMatchObject({ remainingBalance: 100, payments: [] });
});

const undo = (paymentKey: string) => {
  const removedPayment = { clientMutationId: paymentKey, amount: 20, date: "2026-03-05" };
  return saveLocalLayawayPaymentRemoval({
    layaway,
    relatedOrder,
    removedPayment,
    paymentKey,
    orderStatus: "delivered",
  });
};

test("an undone payment is never sent, also by a pass that has begun, and those before it still are", async () => {
  await pay("first-kept", 30);
  await pay("undone", 70);
  const summary = await syncWhile(async () => {
    const { layaway: restored, order } = await undo("undone");
    expect(restored).toMatchObject({ payments: [{ amount: 30 }] });
    // The order said that it was paid; now it has its earlier state again.
    expect(order).toMatchObject({ status: "delivered" });
  });
  expect(summary).toMatchObject({ synced: 1, skipped: 1 });
  const remoteResult = { skipped: true, reason: "undone-before-sync" };
  expect(await getLocalDbRecord("outbox", "undone")).toMatchObject({ status: "synced", remoteResult });
  await sync();
  expect(await inCloud()).toMatchObject({ remainingBalance: 70, payments: [{ amount: 30 }] });
});

test("whoever undoes a payment sees what others took meanwhile", async () => {
  await pay("regretted", 20);
  const payments = [{ clientMutationId: "other-device", amount: 90 }];
  await cloud((store) => store.update("layaways", layaway.id, { remainingBalance: 10, paidAmount: 90, payments }));
  await undo("regretted");
  expect(await sync()).toMatchObject({ conflicts: 0, failed: 0 });
  expect(await onDevice()).toMatchObject({ remainingBalance: 10, payments, localFirst: { status: "synced" } });
});

test("credit that was voided takes no payment and gives none back", async () => {
  const payment = { clientMutationId: "before", amount: 20, date: "2026-03-05" };
  const voided = { ...layaway, status: "anulado", remainingBalance: 80, payments: [payment] };
  await putLocalDbRecord("layaways", voided);
  await expect(pay("after", 10)).rejects.toThrow("El fiado está anulado.");
  await expect(undo("before")).rejects.toThrow("El fiado está anulado.");
  expect(await onDevice()).toMatchObject(voided);
  expect(await getLocalDbRecord("outbox", "after")).toBeFalsy();
});

test("a payment whose answer got lost counts once, and is removed from the cloud when it is undone", async () => {
  const payment = { clientMutationId: "lost", amount: 20, date: "2026-03-05" };
  await cloud((store) =>
    store.update("layaways", layaway.id, { remainingBalance: 80, paidAmount: 20, payments: [payment] }),
  );
  await saveLocalLayawayPayment({ layaway, relatedOrder, payment, mayBeInCloud: true });
  await undo("lost");
  expect(await sync()).toMatchObject({ synced: 2, conflicts: 0 });
  expect(await inCloud()).toMatchObject({ remainingBalance: 100, payments: [] });
});

test("removing a payment that the cloud has refused settles it", async () => {
  await cloud((store) => store.update("layaways", layaway.id, { remainingBalance: 10 }));
  await pay("refused", 30);
  expect(await sync()).toMatchObject({ conflicts: 1 });
  const removedPayment = { clientMutationId: "refused", amount: 30, date: "2026-03-05" };
  await saveLocalLayawayPaymentRemoval({ layaway, relatedOrder, removedPayment, paymentKey: "refused" });
  expect(await sync()).toMatchObject({ synced: 1 });
  expect(await onDevice()).toMatchObject({ remainingBalance: 10, payments: [], localFirst: { status: "synced" } });
  expect(await listQueuedChanges("s1")).toHaveLength(0);
});

test("a payment that is undone while it is being sent is removed after it", async () => {
  await pay("sent", 30);
  await syncWhile(async () => {
    expect(await undo("sent")).toMatchObject({ layaway: { remainingBalance: 100, payments: [] } });
  });
  expect(await inCloud()).toMatchObject({ remainingBalance: 70 });
  expect(await sync()).toMatchObject({ synced: 1 });
  expect(await inCloud()).toMatchObject({ remainingBalance: 100, payments: [] });
  expect(await onDevice()).toMatchObject({ remainingBalance: 100, payments: [], localFirst: { status: "synced" } });
});
