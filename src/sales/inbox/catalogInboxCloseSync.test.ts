/*
 * Runs the handler for closed inbox entries against a test shop's backend, with only the calls for
 * reservations and transfers replaced by mocks. Each test describes an outbox operation, sends it
 * through the handler, and then reads both collections back to see what was changed, deleted or
 * left alone. The shop is shared by all tests, so the entries are written again and the mocks
 * cleared before each one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { backend, session } = await openTestShop();
const resolveOrderReservation = vi.fn(async (_reservation: object) => {});
const rejectTransfer = vi.fn(async (_transfer: object) => {});
// Unlike vi.mock, doMock isn't hoisted: it affects only later imports. The handlers are therefore
// imported dynamically after it, or they would get the real client.
vi.doMock("../../core/backend/backendClients", () => ({
  catalogClient: { resolveOrderReservation, rejectTransfer },
}));
const { catalogOutboxHandlers } = await import("./catalogInboxCloseSync");

const { ownerUid } = session;
const inbox = <Result>(use: (documents: PlainDocuments) => Result) =>
  backend.database.change((draft) => use(new PlainDocuments(draft, "")));
const readInbox = () =>
  inbox((documents) => ({
    orders: Object.fromEntries(documents.list("public_catalog_orders")),
    forms: Object.fromEntries(documents.list("public_customer_forms")),
  }));
beforeEach(() => {
  vi.clearAllMocks();
  // The promise is returned so that Vitest waits for the entries before the test starts.
  return inbox((documents) => {
    for (const id of ["o1", "o2"]) documents.set("public_catalog_orders", id, { ownerUid, storeId: "s1" });
    documents.set("public_customer_forms", "f1", { ownerUid, storeId: "s1" });
  });
});

/**
 * Kept apart from sending, so that a test can send one and the same operation twice, as a device
 * does that missed the answer.
 */
const describe = (payload: object) => {
  const change = { storeId: "s1", entityType: "order", operationType: "delete", userId: ownerUid } as const;
  return createOutboxOperation({ ...change, payload: { ...payload } });
};
const send = (operation: OutboxOperation) => catalogOutboxHandlers["order:delete"]?.(operation, session);
const close = (payload: object) => send(describe(payload));

test("what the store has sold leaves the inbox, and a buyer's deletion doesn't matter", async () => {
  const sold = {
    processedAt: "10:00",
    processedBy: "Ana",
    orderNumber: "Q-1",
    quorviSaleId: "sale-1",
    quorviOrderId: "",
  };
  // Of the six ids three remain: " o1 " is trimmed to a duplicate, and "a/b" and ".." can't be
  // document ids. "gone" still counts in the summary, but has no entry to change.
  const result = await close({
    kind: "public-catalog-inbox-consume",
    ...sold,
    orderIds: ["o1", " o1 ", "o2", "gone", "a/b", ".."],
    deleteOrderIds: ["o2"],
    publicFormIds: ["f1"],
    reservedOrderIds: ["o1"],
  });
  expect(result).toEqual({ summary: { orderCount: 3, publicFormCount: 1, consumed: true } });
  const { orders, forms } = await readInbox();
  // The time of the change is the device's own and not the "10:00" of the sale, because other
  // devices follow the entries that changed last.
  const place = { ownerUid, storeId: "s1", updatedAt: expect.any(String) };
  const processed = { ...place, status: "processed", processedAt: "10:00", processedBy: "Ana" };
  // The empty quorviOrderId is left out instead of being written as an empty link, and o2 is
  // deleted because deleteOrderIds names it.
  expect(orders).toEqual({ o1: { ...processed, orderNumber: "Q-1", quorviSaleId: "sale-1" } });
  expect(forms.f1).toMatchObject(processed);
  expect(resolveOrderReservation.mock.calls).toEqual([[{ ownerUid, storeId: "s1", orderId: "o1", action: "consume" }]]);
});

test("answers that the store hasn't compared with its customers yet still wait for that once they are sold to", async () => {
  const status = "customer_update_request";
  // This status is what makes the handler pass over the form, while the order in the same
  // operation is still marked as processed.
  await inbox((documents) => documents.merge("public_customer_forms", "f1", { status }));
  await close({ kind: "public-catalog-inbox-consume", orderIds: ["o1"], publicFormIds: ["f1"] });
  expect(await readInbox()).toMatchObject({ orders: { o1: { status: "processed" } }, forms: { f1: { status } } });
});

test("a buyer reads that the store turned the order down, and gets back what was held and paid", async () => {
  // The second is the entry of a form that somebody has answered.
  const orders = { orderIds: ["o1", "o2"], cancellableOrderIds: ["o1"], reservedOrderIds: ["o1"] };
  // Only o1 is in cancellableOrderIds, so it stays with a cancelled status for its buyer to read.
  // o2 and the form hold mere answers and are deleted.
  const result = await close({
    kind: "public-catalog-inbox-delete",
    ...orders,
    publicFormIds: ["f1"],
    transferSessionIds: ["t1"],
    cancelledAt: "11:00",
  });
  expect(result).toEqual({ summary: { orderCount: 2, publicFormCount: 1 } });
  expect(await readInbox()).toEqual({
    orders: { o1: expect.objectContaining({ status: "cancelled", cancelledByStore: true, updatedAt: "11:00" }) },
    forms: {},
  });
  expect(rejectTransfer.mock.calls).toEqual([[{ ownerUid, storeId: "s1", sessionId: "t1" }]]);
  expect(resolveOrderReservation.mock.calls).toEqual([[{ ownerUid, storeId: "s1", orderId: "o1", action: "cancel" }]]);
});

// The empty cancellableOrderIds matters: without the field, every order would be cancelled and
// kept, while an empty list makes o2 an entry to delete.
test.each([
  { kind: "public-catalog-inbox-delete", orderIds: ["o2"], cancellableOrderIds: [], publicFormIds: ["f1"] },
  { kind: "public-catalog-inbox-consume", orderIds: ["o2"], deleteOrderIds: ["o2"], publicFormIds: [] },
])("what a buyer writes into the same form afterwards stays when $kind is sent again", async (payload) => {
  const operation = describe(payload);
  await send(operation);
  expect((await readInbox()).orders).not.toHaveProperty("o2");
  const place = { ownerUid, storeId: "s1", name: "Rosa" };
  // The buyer's new answers take the same ids as the deleted ones, so the second sending can only
  // tell them apart by the noted change.
  await inbox((documents) => {
    documents.set("public_catalog_orders", "o2", place);
    documents.set("public_customer_forms", "f1", place);
  });
  await send(operation);
  expect(await readInbox()).toMatchObject({ orders: { o2: place }, forms: { f1: place } });
});

test("an order that another till has sold or put aside meanwhile isn't cancelled", async () => {
  await inbox((documents) => {
    documents.merge("public_catalog_orders", "o1", { status: "processed" });
    documents.merge("public_catalog_orders", "o2", { status: "processed" });
  });
  const cancellation = { kind: "public-catalog-inbox-delete", orderIds: ["o1", "o2", "put-aside"] };
  // With no cancellableOrderIds, all the orders are up for cancelling. o1 stays sold, while o2 is
  // cancelled in spite of its status because this device has voided its sale.
  await close({ ...cancellation, voidedOrderIds: ["o2"] });
  const { orders } = await readInbox();
  expect(orders).toMatchObject({ o1: { status: "processed" }, o2: { status: "cancelled" } });
});

// The kind is checked before the ids, so the first row fails in spite of a good id. In the second,
// "a/b" is dropped and no order is left.
test.each([
  { payload: { kind: "other", orderIds: ["o1"] }, error: "public-catalog-inbox-delete-kind-invalid" },
  {
    payload: { kind: "public-catalog-inbox-delete", orderIds: ["a/b"] },
    error: "public-catalog-inbox-delete-payload-invalid",
  },
])("what names nothing to close is refused: $error", async ({ payload, error }) => {
  expect(await close(payload)).toMatchObject({ conflict: true, error });
});
