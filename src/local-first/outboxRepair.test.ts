import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { putLocalDbRecord } from "./localDatabase";
import { createOutboxOperation, listOutboxOperations } from "./outbox";
import { repairOrphanedOutboxFailuresOnce } from "./outboxRepair";
import type { OutboxOperation } from "./outboxTypes";

const FIRST_REPAIR = Date.parse("2026-03-05T10:00:00Z");
const minutesBefore = (minutes: number) => new Date(FIRST_REPAIR - minutes * 60_000).toISOString();

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: FIRST_REPAIR });
});
afterEach(() => {
  vi.useRealTimers();
});

async function keepFailure(clientMutationId: string, fields: Partial<OutboxOperation> = {}) {
  const change = { entityType: "customer", entityId: clientMutationId } as const;
  const metadata = { status: "failed", createdAtLocal: minutesBefore(60), ...fields };
  const operation = createOutboxOperation({ storeId: "centro", clientMutationId, ...change, metadata });
  await putLocalDbRecord("outbox", operation);
}

test("old failures go when their record no longer waits for them, and nothing else does", async () => {
  await keepFailure("record is gone");
  await keepFailure("record has arrived");
  await putLocalDbRecord("customers", { id: "record has arrived", storeId: "centro" });
  const stays: Record<string, Partial<OutboxOperation>> = {
    "record waits": {},
    "other record waits": { payload: { order: { id: "order" } } },
    "awaited by another": {},
    "made too late": { createdAtLocal: minutesBefore(10) },
    "still to be sent": { status: "pending", dependencies: ["awaited by another"] },
    "looked at by a person": { manualReviewAt: minutesBefore(50) },
    "takes stock": { entityType: "sale", operationType: "create", payload: { itemsToSell: [{ id: "coffee" }] } },
    "brings goods": {
      entityType: "supplier_purchase",
      operationType: "create",
      payload: { inventoryPatches: [{ id: "coffee" }] },
    },
    "a void": { payload: { type: "reversal" } },
    "a payment": { operationType: "payment" },
  };
  for (const [id, fields] of Object.entries(stays)) await keepFailure(id, fields);
  await putLocalDbRecord("customers", { id: "record waits", storeId: "centro", localFirst: { pendingSync: true } });
  await putLocalDbRecord("ordersPending", { id: "order", storeId: "centro" });

  const repairs = await Promise.all([
    repairOrphanedOutboxFailuresOnce("centro"),
    repairOrphanedOutboxFailuresOnce("centro"),
  ]);
  expect(repairs[0]).toEqual({ repaired: true, discarded: 2, retained: 3 });
  expect(repairs[1]).toBe(repairs[0]);
  const listIds = async () => (await listOutboxOperations()).map(({ clientMutationId }) => clientMutationId).sort();
  expect(await listIds()).toEqual(Object.keys(stays).sort());

  vi.setSystemTime(FIRST_REPAIR + 86_400_000);
  expect(await repairOrphanedOutboxFailuresOnce("centro")).toMatchObject({ discarded: 0 });
});
