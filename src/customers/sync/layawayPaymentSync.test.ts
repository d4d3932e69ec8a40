/*
 * Sends payments of credits, and their removals, through the outbox handler and compares what the
 * cloud and the device hold afterwards. Most tests follow one path: lend writes a credit and its
 * order to the cloud, queue or pay prepares the device's change, and send hands it to the handler.
 * All tests share one shop and its store "s1", so most use credit ids of their own, and a closing
 * date that one test writes to the store stays for those after it.
 */
import "fake-indexeddb/auto";
import { setLogLevel } from "firebase/firestore";
import { expect, test } from "vitest";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { createOutboxOperation, enqueueOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * Loaded only after the shop is open; a static import would run before that.
 */
const { layawayPaymentOutboxHandlers } = await import("./layawayPaymentSync");
/**
 * Calls the handler directly, so a test can send the same operation twice, as happens when an
 * answer is lost.
 */
const send = (operation: Awaited<ReturnType<typeof queue>>) =>
  layawayPaymentOutboxHandlers["layaway:payment"]?.(operation, session);

/** Creates a credit of 100, of which another device has taken 40 since this one read it. */
async function lend(id: string, fields: object = {}, orderFields: object = {}) {
  // The amounts agree with each other: 40 paid and 60 left make 100. The tests below count from
  // these 60.
  const layaway = { storeId: "s1", orderId: `${id}-order`, total: 100, remainingBalance: 60, paidAmount: 40 };
  const payments = [{ clientMutationId: "other-device", amount: 40 }];
  await cloud((store) => {
    store.set("layaways", id, { ...layaway, payments, status: "con_saldo", ...fields });
    const order = { storeId: "s1", status: "delivered", note: "Sin hielo", paymentMethod: "Fiado" };
    store.set("orders", `${id}-order`, { ...order, ...orderFields });
  });
}

/**
 * Puts the credit on the device as pending and returns the operation without adding it to the
 * outbox. The order goes only into the payload. Fields of the given payload come last, so they can
 * replace the prepared ones.
 */
async function queue(id: string, clientMutationId: string, payload: object) {
  const localFirst = { pendingSync: true, status: "pending", clientMutationId };
  // This copy has neither a balance nor the other device's 40, so the right amounts on the device
  // afterwards can only come from the cloud.
  const appliedLayaway = { id, storeId: "s1", payments: [{ clientMutationId }], localFirst };
  const appliedOrder = { id: `${id}-order`, storeId: "s1", localFirst };
  await putLocalDbRecord("layaways", appliedLayaway);
  const change = { clientMutationId, storeId: "s1", entityType: "layaway", operationType: "payment" } as const;
  const records = { layawayId: id, orderId: appliedOrder.id, appliedLayaway, appliedOrder };
  return createOutboxOperation({ ...change, entityId: id, payload: { ...records, ...payload } });
}

/**
 * The operation and the payment carry the same key, because the handler identifies a new payment
 * by the operation's clientMutationId.
 */
const pay = (id: string, clientMutationId: string, amount: number) =>
  queue(id, clientMutationId, { amount, payment: { clientMutationId, amount } });

const readCredit = (id: string) => cloud((store) => store.get("layaways", id));

test("a payment adds to what other devices took meanwhile, and counts once", async () => {
  await lend("rosa");
  const operation = await pay("rosa", "payment-1", 60);
  expect(await send(operation)).toEqual({
    summary: { layawayId: "rosa", orderId: "rosa-order", amount: 60, deduplicated: false },
  });
  expect(session.noteCloudChange).toHaveBeenCalledWith(["layaways", "orders"], "outbox-layaway-payment");
  // Lists must match in length too, so this proves that there are exactly two payments. The 60
  // still owed less the 60 paid leaves 0, hence "paid".
  const paid = {
    payments: [{ clientMutationId: "other-device" }, { clientMutationId: "payment-1", syncedAt: expect.any(String) }],
    remainingBalance: 0,
    paidAmount: 100,
    status: "paid",
    paymentStatus: "paid",
  };
  expect(await readCredit("rosa")).toMatchObject(paid);
  expect(await getLocalDbRecord("layaways", "rosa")).toMatchObject({ ...paid, localFirst: { status: "synced" } });
  expect(await cloud((store) => store.get("orders", "rosa-order"))).toMatchObject({
    status: "paid",
    note: "Sin hielo",
    layawayRemainingBalance: 0,
    localFirst: { pendingSync: false },
  });

  // The device had ignored the note while its payment waited.
  expect(await getLocalDbRecord("orders", "rosa-order")).toMatchObject({ status: "paid", note: "Sin hielo" });

  // The key "payment-1" is already in the cloud by now, so the repeat changes nothing and still
  // counts as a success.
  expect(await send(operation)).toMatchObject({ summary: { deduplicated: true } });
  expect((await readCredit("rosa"))?.payments).toHaveLength(2);
});

test.each([
  { books: "open", financesClosedAt: "", enteredAt: undefined },
  { books: "closed by then", financesClosedAt: "2026-01-02T09:00:00.000Z", enteredAt: expect.any(String) },
])("credit that was paid off without a network counts on that day, with books that are $books", async (year) => {
  const { financesClosedAt, enteredAt } = year;
  // Gives each case its own credit: an empty date makes "late0", and one of 24 characters makes
  // "late24".
  const id = `late${financesClosedAt.length}`;
  await cloud((store) => store.set("stores", "s1", { name: "La Esquina", financesClosedAt }));
  await lend(id);
  // Paid on 31 December but sent after the closing of 2 January, so in the second case the
  // payment's own date lies in closed books.
  const payment = { clientMutationId: `${id}-payment`, amount: 60, date: "2025-12-31T20:00:00.000Z" };
  await send(await queue(id, payment.clientMutationId, { amount: 60, payment }));
  const order = await cloud((store) => store.get("orders", `${id}-order`));
  expect(order).toMatchObject({ status: "paid", paidAt: payment.date });
  // The time of entry is expected only when the books were closed before the payment arrived. It
  // sets apart a late payment from one that the closing already covered.
  expect(order?.enteredAt).toEqual(enteredAt);
  expect(isInClosedBooks({ ...order, paymentMethod: "Fiado" }, financesClosedAt)).toBe(false);
});

test("credit of a closed year that is owed again doesn't count in the year after next either", async () => {
  const [paidAt, closedAt, closedAgainAt] = ["2025-12-10T10:00:00.000Z", "2026-01-02T09:00:00.000Z", "2099-01-02"];
  await cloud((store) => store.set("stores", "s1", { name: "La Esquina", financesClosedAt: closedAt }));
  // Starts as fully paid before the closing. Removing the other device's 40 then makes 40 owed
  // again.
  await lend("years", { remainingBalance: 0, paidAmount: 100, status: "paid", paidAt }, { status: "paid", paidAt });
  await send(await queue("years", "years-removal", { action: "delete", amount: 40, paymentKey: "other-device" }));
  const order = await cloud((store) => store.get("orders", "years-order"));
  expect(order).toMatchObject({ status: "con_saldo", layawayRemainingBalance: 40 });
  // Checks the present closing and one far in the future: the order has to count as closed for
  // both, or a later year would include it again.
  for (const time of [closedAt, closedAgainAt]) expect(isInClosedBooks(order ?? {}, time)).toBe(true);
});

test.each([
  { what: "isn't on credit", orderFields: { paymentMethod: "Contra entrega" } },
  { what: "shows another credit", orderFields: { layawayId: "rosa" } },
])("a payment leaves an order alone that $what, though the credit names it", async ({ orderFields }) => {
  // Only the second case has a layawayId, so the two cases work on different credits.
  const id = orderFields.layawayId ? "small" : "crafted";
  await lend(id, {}, orderFields);
  expect(await send(await pay(id, `${id}-payment`, 60))).toMatchObject({ summary: { amount: 60 } });
  expect(await readCredit(id)).toMatchObject({ status: "paid" });
  const order = await cloud((store) => store.get("orders", `${id}-order`));
  expect(order).toMatchObject({ status: "delivered", ...orderFields });
  // The credit itself is paid, but nothing of that may reach the order, not even the balance.
  expect(order).not.toHaveProperty("layawayRemainingBalance");
});

test("what came about only on the device, because the cloud refused it, is forgotten with the next payment", async () => {
  await lend("ines");
  const operation = await pay("ines", "payment-5", 10);
  const creditReopenings = [{ paidAt: "2025-12-10", reopenedAt: "2026-01-05" }];
  // Written after queueing and only to the device, so the cloud's order lacks this field. It has
  // to disappear when the cloud's copy replaces the device's.
  await putLocalDbRecord("orders", { id: "ines-order", storeId: "s1", creditReopenings });
  await send(operation);
  const order = await getLocalDbRecord("orders", "ines-order");
  expect(order).toMatchObject({ note: "Sin hielo", layawayRemainingBalance: 50, localFirst: { status: "synced" } });
  expect(order).not.toHaveProperty("creditReopenings");
});

test("a payment that somebody has deleted doesn't come back when its device sends it again", async () => {
  await lend("nora");
  const operation = await pay("nora", "payment-6", 10);
  await send(operation);
  await send(await queue("nora", "removal-6", { action: "delete", amount: 10, paymentKey: "payment-6" }));
  // The payment took the balance from 60 to 50 and its removal brought it back. Its entry is gone
  // by now, yet the repeat must still be recognized, or the balance would fall to 50 again.
  expect(await send(operation)).toMatchObject({ summary: { deduplicated: true } });
  expect(await readCredit("nora")).toMatchObject({ remainingBalance: 60, paidAmount: 40 });
  expect(await getLocalDbRecord("layaways", "nora")).toMatchObject({ remainingBalance: 60 });
});

test("two devices that pay at the same moment lose no payment", async () => {
  // The SDK prints a message when one of the transactions has to be repeated.
  setLogLevel("silent");
  await lend("luis");
  // Both payments are prepared before either is sent, so neither knows of the other.
  const operations = await Promise.all(["at-once-1", "at-once-2"].map((id) => pay("luis", id, 10)));
  await Promise.all(operations.map(send));
  // 60 less twice 10 is 40. If one had overwritten the other, 50 would be left.
  expect(await readCredit("luis")).toMatchObject({ remainingBalance: 40, paidAmount: 60 });
});

test("a payment is removed wherever it stands by then, and once", async () => {
  await lend("ana");
  // Names a payment that this device's copy doesn't hold, so it has to be looked up in the cloud's
  // list.
  const removal = await queue("ana", "removal-1", { action: "delete", amount: 40, paymentKey: "other-device" });
  expect(await send(removal)).toMatchObject({ summary: { action: "delete", deduplicated: false } });
  const open = { payments: [], remainingBalance: 100, paidAmount: 0, paymentStatus: "pending" };
  expect(await readCredit("ana")).toMatchObject(open);
  expect(await cloud((store) => store.get("orders", "ana-order"))).toMatchObject({ status: "delivered" });
  // A second removal finds nothing to take away. Adding the 40 again would make the balance 140,
  // more than the total.
  expect(await send(removal)).toMatchObject({ summary: { deduplicated: true } });
  expect(await readCredit("ana")).toMatchObject(open);
});

test.each([
  { what: "more than is owed", fields: {}, error: "remote-balance-changed", summary: { remoteRemaining: 60 } },
  { what: "voided credit", fields: { status: "anulado" }, error: "remote-layaway-canceled", summary: {} },
])("a payment of $what waits for a person", async ({ fields, error, summary }) => {
  await lend("eva", fields);
  // 61 is one more than the 60 owed, the smallest whole amount that is too much.
  const operation = await pay("eva", `payment-${error}`, 61);
  expect(await send(operation)).toEqual({ conflict: true, error, summary: { layawayId: "eva", ...summary } });
  expect(await readCredit("eva")).toMatchObject({ remainingBalance: 60 });
  // The cloud stays as it was, while the device's copy keeps the reason for the person who has to
  // decide.
  expect(await getLocalDbRecord("layaways", "eva")).toMatchObject({
    localFirst: { status: "conflict", conflictReason: error },
  });
});

test("a payment doesn't bring an order back to life that was cancelled meanwhile", async () => {
  // Only the order is cancelled here; the credit is still open. The answer is the same as for a
  // voided credit.
  await lend("sara", {}, { status: "canceled" });
  const operation = await pay("sara", "payment-canceled", 60);
  expect(await send(operation)).toMatchObject({ conflict: true, error: "remote-layaway-canceled" });
  expect(await readCredit("sara")).toMatchObject({ remainingBalance: 60 });
  expect(await cloud((store) => store.get("orders", "sara-order"))).toMatchObject({ status: "canceled" });
});

test("a payment waits while its credit is on its way, and is refused when there is none", async () => {
  const change = { storeId: "s1", entityType: "layaway", operationType: "create", entityId: "new" } as const;
  // This one does enter the outbox, since the handler looks there for earlier changes to the same
  // credit.
  await enqueueOutboxOperation({ ...change, payload: { layaway: { id: "new" } } });
  // Waiting is an exception and not a conflict: the records aren't marked as refused.
  await expect(send(await pay("new", "payment-2", 10))).rejects.toThrow("earlier-change-pending");
  expect(await send(await pay("gone", "payment-3", 10))).toMatchObject({ error: "remote-layaway-missing" });
  // This credit is missing too, but the amount of 0 is refused first, before the cloud is read.
  expect(await send(await pay("gone", "payment-4", 0))).toMatchObject({ error: "layaway-payment-payload-invalid" });
});
