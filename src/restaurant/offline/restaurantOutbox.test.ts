/*
 * Checks what the two outbox builders put into an operation, when they throw, and how errors
 * divide into lost connections and refusals. The builders are compared with toMatchObject, which
 * looks only at the fields named here, so a new field in an operation doesn't break these tests.
 */
import { expect, test } from "vitest";
import { isRestaurantConflictError, isRetryableNetworkError } from "./restaurantErrors";
import { buildRestaurantOperationOutboxOperation, buildWaiterOrderOutboxOperation } from "./restaurantOutbox";

const author = { ownerUid: "owner", storeId: "s1", profileId: "ana" };

test("a change is kept with the very request that the cloud's function gets", () => {
  const order = { id: "o1", orderNumber: "R-42", tableLabel: "Mesa 4" };
  const callablePayload = { nextStatus: "ready", expectedStatus: "preparing" };
  const change = { ...author, order, kind: "status_update", actionId: "status-x", callablePayload } as const;
  expect(buildRestaurantOperationOutboxOperation(change)).toMatchObject({
    entityType: "restaurant_order",
    operationType: "update",
    entityId: "o1",
    idempotencyKey: "s1:restaurant:status_update:status-x",
    payload: {
      kind: "status_update",
      callablePayload: { ...author, ...callablePayload, orderId: "o1", actionId: "status-x" },
      summary: { orderNumber: "R-42", tableLabel: "Mesa 4", nextStatus: "ready" },
    },
    metadata: { restaurantOperation: "status_update", requiresManualReviewOnConflict: true },
  });
  // The request has no actionId of its own that could stand in for the empty one. toThrow with a
  // string accepts any message that contains it, so the end of the real message is enough.
  expect(() => buildRestaurantOperationOutboxOperation({ ...change, actionId: "" })).toThrow("payload-invalid");
});

test("a waiter's order needs its table and something to eat", () => {
  const seen = { takenAt: "2026-03-05T23:58:00.000Z", accountId: "a1" };
  // The space in the key is deliberate input: both the request and the entity id below must carry
  // the cleaned form, "waiter-1".
  const waiterOrder = { ...author, ...seen, tableId: "t1", idempotencyKey: "waiter 1", items: [{ productId: "p1" }] };
  const orderNote = "Sin nuez\nTodo junto";
  // A guest count of 0 has to go out as 1, and the note has to keep its line break.
  expect(buildWaiterOrderOutboxOperation({ ...waiterOrder, guestCount: 0, orderNote })).toMatchObject({
    operationType: "create",
    entityId: "waiter-waiter-1",
    payload: {
      callablePayload: { ...seen, guestCount: 1, idempotencyKey: "waiter-1", orderNote },
      summary: { itemCount: 1 },
    },
  });
  // Each case spoils one field of an otherwise complete order, so a throw can only come from that
  // field.
  for (const lacking of [{ items: [] }, { tableId: "" }]) {
    expect(() => buildWaiterOrderOutboxOperation({ ...waiterOrder, ...lacking })).toThrow(
      "waiter-outbox-payload-invalid",
    );
  }
});

// The refusal that mentions "Internet" shows that the code is judged before the message: its
// wording alone would count as a lost connection. The last error has neither a known code nor a
// telling word, so it is neither lost nor refused.
test.each([
  { error: { code: "functions/unavailable" }, isLost: true, isRefused: false },
  { error: { code: "functions/resource-exhausted" }, isLost: true, isRefused: false },
  { error: { details: { code: "internal" } }, isLost: true, isRefused: false },
  { error: { message: "Se perdió la conexión." }, isLost: true, isRefused: false },
  {
    error: { code: "functions/failed-precondition", message: "Este pedido está anulado." },
    isLost: false,
    isRefused: true,
  },
  {
    error: { code: "functions/failed-precondition", message: "Ya no queda Internet." },
    isLost: false,
    isRefused: true,
  },
  { error: new Error("Algo falló"), isLost: false, isRefused: false },
])("$error: lost $isLost, refused $isRefused", ({ error, isLost, isRefused }) => {
  expect([isRetryableNetworkError(error), isRestaurantConflictError(error)]).toEqual([isLost, isRefused]);
});
