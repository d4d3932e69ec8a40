/*
 * Feeds operations and local records through the title, row, list, summary, filter and retry
 * functions and pins the Spanish texts and states that people get. createOperation supplies a
 * complete operation, and each case overrides only what it is about. The cases lean on its
 * defaults: a pending sale with entity id "r1" and mutation id "op-1". A change to those defaults
 * therefore breaks expectations here.
 */
import { expect, test } from "vitest";
import { createOperation } from "../testing/createOperation";
import { getOutboxOperationTitle } from "./operationTitle";
import {
  buildLocalRecordSyncCenterItem,
  buildOutboxSyncCenterItem,
  buildSyncCenterItems,
  filterSyncCenterItems,
  getSyncCenterRetryDecision,
  selectRetryableSyncCenterItems,
  summarizeSyncCenterItems,
} from "./syncCenterItems";

// Each case pins one step of the fallback. An order number beats a name, a customer goes by name
// without "#", and a finance note beats its id. With nothing else the entity id serves, and with
// no ids at all the word "local". An unknown entity type is called "Operacion".
test.each([
  { operation: createOperation({ payload: { sale: { orderNumber: "QV-1", name: "Marta" } } }), title: "Venta #QV-1" },
  {
    operation: createOperation({ entityType: "customer", payload: { customer: { name: "Marta" } } }),
    title: "Cliente Marta",
  },
  { operation: createOperation({ entityType: "order" }), title: "Pedido #r1" },
  {
    operation: createOperation({ entityType: "finance", payload: { finance: { id: "k9w", note: "Arriendo" } } }),
    title: "Movimiento Arriendo",
  },
  { operation: createOperation({ entityId: "", clientMutationId: "" }), title: "Venta local" },
  { operation: createOperation({ entityType: "import", payload: { title: "Mayo" } }), title: "Operacion Mayo" },
  {
    operation: createOperation({ payload: { type: "reversal", originalRecord: { invoiceNumber: "QV-2" } } }),
    title: "Reverso #QV-2",
  },
])("a change is called $title", ({ operation, title }) => {
  expect(getOutboxOperationTitle(operation)).toBe(title);
});

/**
 * An edit that isRecoverableInventoryOutboxOperation accepts once its status is a conflict. The
 * retry test below depends on that.
 */
const productEdit = {
  entityType: "product",
  operationType: "update",
  payload: {
    kind: "inventory-product-sync",
    mode: "edit",
    patch: {},
    product: { id: "r1", storeId: "s1" },
    baseline: { id: "r1", storeId: "s1" },
  },
};

// Five attempts end the retries of a failed operation, and a permission error ends them at once
// because a person is needed. The stock conflict needs no person, yet its status alone keeps
// canRetry false.
test.each([
  {
    fields: {},
    row: { status: "pending", humanMessage: "Pendiente de subir", riskCode: "", canRetry: true, module: "sales" },
  },
  {
    fields: { status: "failed", retryCount: 5, lastError: "timeout" },
    row: { status: "failed", humanMessage: "timeout", priority: "normal", canRetry: false },
  },
  {
    fields: { status: "failed", lastError: "permission-denied" },
    row: { riskCode: "permission", priority: "high", requiresManualReview: true, canRetry: false },
  },
  {
    fields: { status: "conflict", lastError: "stock-insufficient" },
    row: { status: "conflict", riskCode: "stock", requiresManualReview: false, canRetry: false },
  },
  {
    fields: { ...productEdit, status: "conflict", lastError: "manual_review", requiresManualReview: true },
    row: {
      module: "inventory",
      requiresManualReview: true,
      humanMessage: "Marcado para revisión. Reintentar comprobará el stock en la nube antes de aplicar este pendiente.",
    },
  },
  {
    fields: { status: "conflict", payload: { type: "reversal", originalRecord: { guideNumber: "G-7" } } },
    row: { module: "reversals", status: "manual_review", riskCode: "envios99", priority: "high" },
  },
  { fields: { payload: { subtype: "catalog-inbox" } }, row: { module: "catalog", moduleLabel: "Catalogo" } },
  { fields: { entityType: "import" }, row: { module: "import", moduleLabel: "import", subtitle: "import · upsert" } },
])("an operation with $fields is shown as $row", ({ fields, row }) => {
  // Compares only the fields named in the row, so other fields may change without failing here.
  expect(buildOutboxSyncCenterItem(createOperation(fields))).toMatchObject(row);
});

// "sold" is hidden by the operation with the same id, and "o1" by the layaway operation it points
// to. "gone" is hidden by the discarded operation, whose payload names it although its entityId is
// "x". "newer" stays, since no operation names it.
test("a sale that waits is shown once, and not at all once it was given up", () => {
  const items = buildSyncCenterItems({
    outboxOperations: [
      createOperation({ entityId: "sold", minute: 2 }),
      createOperation({ entityType: "layaway", entityId: "credit", clientMutationId: "op-2", minute: 1 }),
      createOperation({
        status: "discarded",
        clientMutationId: "op-3",
        entityId: "x",
        payload: { sale: { id: "gone" } },
      }),
    ],
    salesPending: [
      { id: "sold" },
      { id: "gone", localFirst: { clientMutationId: "op-3" } },
      { id: "newer", orderNumber: "QV-3", localFirst: { clientMutationId: "op-9", status: "conflict" } },
    ],
    ordersPending: [
      { id: "o1", layawayId: "credit" },
      { id: "o2", updatedAt: "2026-05-02T14:02:00.000Z" },
    ],
  });
  // "newer" has no date at all, so it counts as the oldest and comes last.
  expect(items.map(({ id, status }) => [id, status])).toEqual([
    ["op-1", "pending"],
    ["ordersPending:o2", "local_only"],
    ["op-2", "pending"],
    ["salesPending:newer", "conflict"],
  ]);
  // A local record is titled with the plural module label, unlike the "Venta" of an operation.
  expect(items[3]?.title).toBe("Ventas #QV-3");
  expect(buildSyncCenterItems({ outboxOperations: null })).toEqual([]);
});

// Only the pending operation turns into offline_waiting; the synced and the failed one keep their
// status.
test("without a network all waits for it, and counts as pending", () => {
  const items = buildSyncCenterItems({
    isOnline: false,
    outboxOperations: [
      createOperation({ minute: 5 }),
      createOperation({ clientMutationId: "op-2", status: "synced" }),
      createOperation({ clientMutationId: "op-3", status: "failed", minute: 3, payload: { sale: { name: "Café" } } }),
    ],
  });
  expect(items[0]).toMatchObject({ status: "offline_waiting", humanMessage: "Esperando conexion para subir." });
  // The failed row of minute 3 is older than the waiting one of minute 5. Synced rows don't count
  // for the oldest date.
  expect(summarizeSyncCenterItems(items)).toMatchObject({
    total: 3,
    pending: 1,
    synced: 1,
    failed: 1,
    active: 2,
    byModule: { sales: 3 },
    oldestPendingAt: "2026-05-02T14:03:00.000Z",
  });
  // The filter has to find offline_waiting under "pending", to agree with the count above.
  expect(filterSyncCenterItems(items, { status: "pending" })).toHaveLength(1);
  // Spaces around the search and the accent in "Café" make no difference.
  expect(filterSyncCenterItems(items, { module: "sales", search: " cafe " })).toHaveLength(1);
  expect(filterSyncCenterItems(items, { module: "orders" })).toEqual([]);
  expect(summarizeSyncCenterItems([])).toMatchObject({ total: 0, active: 0, byModule: {}, oldestPendingAt: "" });
});

test("a row says why it can't be sent again", () => {
  const build = (fields: object) => buildOutboxSyncCenterItem(createOperation(fields));
  const decide = (fields: object, options = {}) => getSyncCenterRetryDecision(build(fields), options);
  expect(decide({})).toEqual({ allowed: true, reason: "" });
  expect(decide({}, { isOnline: false }).reason).toBe("Sin conexion. Tus datos siguen guardados en este dispositivo.");
  // At five attempts canRetry is already false, so the row's own message is the reason, not the
  // text about the limit.
  expect(decide({ status: "failed", retryCount: 5, lastError: "timeout" }).reason).toBe("timeout");
  // Three attempts are below the usual limit of five, so here the stricter maxAttempts refuses.
  expect(decide({ status: "failed", retryCount: 3 }, { maxAttempts: 3 }).reason).toBe(
    "Supero el limite de reintentos seguros.",
  );
  expect(getSyncCenterRetryDecision(buildLocalRecordSyncCenterItem({ id: "a" })).reason).toBe("Guardado localmente.");
  // One by one, never with all the others.
  const refusedEdit = build({ ...productEdit, status: "conflict" });
  // The conflict makes canRetry false, so only the recovery of product edits can allow this.
  expect(getSyncCenterRetryDecision(refusedEdit).allowed).toBe(true);
  expect(selectRetryableSyncCenterItems([refusedEdit])).toEqual([]);
});

// Zero means the default of ten, a negative number is raised to one, and a limit above the number
// of rows returns them all.
test.each([
  { maxItems: 0, count: 10 },
  { maxItems: -3, count: 1 },
  { maxItems: 50, count: 12 },
])("of twelve rows, at most $maxItems go again: $count", ({ maxItems, count }) => {
  // The rows are all alike, and none is dropped as a duplicate.
  const items = Array.from({ length: 12 }, () => buildOutboxSyncCenterItem(createOperation()));
  expect(selectRetryableSyncCenterItems(items, { maxItems })).toHaveLength(count);
});
