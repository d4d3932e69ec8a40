/*
 * Fills an in-memory IndexedDB with far more synced changes than the centre shows, and checks both
 * what comes back and how little is read for it. The database import stands first so that its
 * globals exist before the other modules load.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { putLocalDbRecords } from "../localDatabase";
import { createMutationMark } from "../outbox";
import type { OutboxOperation } from "../outboxTypes";
import { createOperation } from "../testing/createOperation";
import { readSyncCenterSources } from "./readSyncCenter";

test("of what the cloud has, the newest is read: sales, steps of made-to-order work, and voids that were made without a network", async () => {
  const sent = (clientMutationId: string, minute: number) =>
    createOperation({ clientMutationId, idempotencyKey: clientMutationId, status: "synced", minute });
  const voids = Array.from({ length: 150 }, (_, minute) =>
    sent(`reversal-s1-sale-zz${1_000_000 + minute}-canceled`, minute),
  );
  const steps = [...Array(150).keys(), 1_000].map((minute) => {
    const savedAt = sent("", minute - 300).createdAtLocal;
    return sent(`custom-order-o1-${savedAt.replace(/[^a-z0-9]/gi, "")}`, minute - 300);
  });
  const sale = sent(`sale-${createMutationMark()}`, 200);
  const waiting = createOperation({ clientMutationId: "waits", idempotencyKey: "waits" });
  await putLocalDbRecords("outbox", [...voids, ...steps, sale, waiting]);

  // Counts single reads by key, to show that the steps left out were not loaded first and dropped
  // afterwards.
  const read = vi.spyOn(IDBObjectStore.prototype, "get");
  const { outboxOperations } = await readSyncCenterSources("s1");
  // The 50 newest synced changes are the step of minute 700, the sale of minute 200 and the voids
  // of minutes 102 to 149. The other steps lie before minute 0. The waiting change comes on top of
  // the 50.
  const newest = [...voids.slice(-48), ...steps.slice(-1), sale, waiting];
  const listIds = (operations: readonly OutboxOperation[]) =>
    operations.map(({ clientMutationId }) => clientMutationId).sort();
  expect(listIds(outboxOperations)).toEqual(listIds(newest));
  const readSteps = read.mock.calls.filter(([id]) => String(id).startsWith("custom-order"));
  expect(readSteps.length).toBeLessThan(50);
});
