/*
 * Pins down which changes in the outbox count as voids and what is then told about them: their
 * state, whether they may be sent again, what a person has to look at, their counts and order, and
 * their label and number. The cases are plain operations made by `createOperation`, mostly through
 * `createVoid`, and need neither a database nor a network.
 */
import { expect, test } from "vitest";
import type { OutboxOperation } from "../outboxTypes";
import { createOperation } from "../testing/createOperation";
import {
  filterReversalOperations,
  getReversalEntityLabel,
  getReversalReference,
  getReversalRetryDecision,
  getReversalRiskSignals,
  getReversalStatusLabel,
  getReversalSyncState,
  isReversalOperation,
  sortReversalOperations,
  summarizeReversalQueue,
} from "./reversalQueue";

/**
 * `fields` is spread last, so a `payload` inside it would replace the whole payload. The second
 * argument adds to the void's payload instead.
 */
const createVoid = (fields: object = {}, payload: object = {}) =>
  createOperation({ type: "reversal", payload: { type: "reversal", entityType: "sale", ...payload }, ...fields });

// One mark is enough, on the operation or in its payload. The subtype has to fit closely:
// `wallet_reversal_local` counts and `wallet_reversal` doesn't. Marks that are there but empty
// count for nothing.
test.each([
  { fields: { type: "reversal" }, isReversal: true },
  { fields: { reversalId: "r" }, isReversal: true },
  { fields: { payload: { subtype: "order_cancel_local" } }, isReversal: true },
  { fields: { subtype: "wallet_reversal_local" }, isReversal: true },
  { fields: { subtype: "wallet_reversal" }, isReversal: false },
  { fields: { type: "", subtype: "", reversalId: "", status: "discarded", payload: { sale: {} } }, isReversal: false },
])("$fields is a reversal: $isReversal", ({ fields, isReversal }) => {
  expect(isReversalOperation(createOperation(fields))).toBe(isReversal);
});

const guided = { originalRecord: { shipping: { envios99: { guideNumber: "G-7" } } } };

// A conflict can end in two states: a shipping guide on the record, or `manual_review` as the last
// error, asks for a person, while `remote-missing` blocks the void. A failed void keeps the state
// `failed` whatever its count, but after 4 retries it may go again and after 5 it may not.
test.each([
  { operation: createVoid(), state: "pending", reason: "" },
  { operation: createVoid({ status: "failed", retryCount: 4 }), state: "failed", reason: "" },
  {
    operation: createVoid({ status: "failed", retryCount: 5 }),
    state: "failed",
    reason: "Supero el limite de reintentos seguros.",
  },
  {
    operation: createVoid({ status: "conflict" }, guided),
    state: "manual_review",
    reason: "Requiere revision manual antes de reintentar.",
  },
  {
    operation: createVoid({ status: "conflict", lastError: "manual_review" }),
    state: "manual_review",
    reason: "Requiere revision manual antes de reintentar.",
  },
  {
    operation: createVoid({ status: "conflict", lastError: "remote-missing" }),
    state: "blocked",
    reason: "Esta bloqueado por seguridad.",
  },
  { operation: createVoid({ status: "synced" }), state: "synced", reason: "Este reverso ya esta sincronizado." },
])("a void is $state, and goes again unless: $reason", ({ operation, state, reason }) => {
  expect(getReversalSyncState(operation)).toBe(state);
  expect(getReversalRetryDecision(operation)).toEqual({ allowed: reason === "", reason });
  // Being offline is the reason given for every row, also for a void that is already synced or
  // blocked.
  const offline = { allowed: false, reason: "Sin conexion. Quorvi conserva el reverso local." };
  expect(getReversalRetryDecision(operation, { isOnline: false })).toEqual(offline);
});

test("what the device can't undo by itself is found in the void, the record and its shipping", () => {
  expect(getReversalRiskSignals(createVoid())).toMatchObject({ envios99: false, stock: false, payment: false });
  expect(getReversalRiskSignals(createVoid({}, guided))).toMatchObject({ envios99: true, guideNumber: "G-7" });
  // The signals are raised separately: stock and payment are on here, while shipping stays off for
  // want of a guide.
  const paid = createVoid({}, { affectsStock: true, originalRecord: { payment: { provider: "MercadoPago" } } });
  expect(getReversalRiskSignals(paid)).toMatchObject({ envios99: false, stock: true, payment: true });
  // Here the signal comes from the wording of the last error. A record that isn't synced yet must
  // not be taken for one that was changed elsewhere.
  const waiting = createVoid({ lastError: "La venta todavia no esta sincronizada" });
  expect(getReversalRiskSignals(waiting)).toMatchObject({ remoteChanged: false, pendingEntity: true });
});

test("the queue counts voids only, and lists the newest first", () => {
  const queue = [
    createVoid({ clientMutationId: "undated", createdAtLocal: "", updatedAtLocal: "" }),
    createVoid({ clientMutationId: "old", minute: 1, status: "synced" }),
    createOperation({ clientMutationId: "sale" }),
    createVoid({ clientMutationId: "blocked", minute: 2, status: "conflict" }),
  ];
  // The plain sale is left out, so the total is 3 of 4. `active` is 2, the pending and the blocked
  // void, without the synced one.
  expect(summarizeReversalQueue(queue)).toEqual({
    total: 3,
    pending: 1,
    syncing: 0,
    failed: 0,
    manualReview: 0,
    blocked: 1,
    synced: 1,
    active: 2,
  });
  const listIds = (operations: OutboxOperation[]) => operations.map(({ clientMutationId }) => clientMutationId);
  // The void without dates goes to the end and isn't dropped.
  expect(listIds(sortReversalOperations(filterReversalOperations(queue)))).toEqual(["blocked", "old", "undated"]);
  expect(listIds(filterReversalOperations(queue, "blocked"))).toEqual(["blocked"]);
  // A queue that hasn't been loaded counts as empty and doesn't throw.
  expect(summarizeReversalQueue(undefined).total).toBe(0);
});

test("a void is told by what it was and its number", () => {
  const operation = createVoid({}, { entityType: "order", originalRecord: { orderNumber: "QV-9" } });
  expect([getReversalEntityLabel(operation), getReversalReference(operation)]).toEqual(["Pedido", "QV-9"]);
  // Without a number on the original record the reference isn't left empty: it falls back to an
  // identifier.
  expect(getReversalReference(createVoid())).toBe("r1");
  expect(getReversalStatusLabel(operation)).toBe("Anulacion pendiente de subir");
});
