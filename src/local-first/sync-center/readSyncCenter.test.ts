import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { putLocalDbRecords } from "../localDatabase";
import { createMutationMark } from "../outbox";
import { createOperation } from "../testing/createOperation";
import { readSyncCenterSources } from "./readSyncCenter";

test("of what the cloud has, the newest is read, whether it is a sale or a void that was made without a network", async () => {
  const sent = (clientMutationId: string, minute: number) =>
    createOperation({ clientMutationId, idempotencyKey: clientMutationId, status: "synced", minute });
  const voids = Array.from({ length: 150 }, (_, minute) =>
    sent(`reversal-s1-sale-zz${1_000_000 + minute}-canceled`, minute),
  );
  const sale = sent(`sale-${createMutationMark()}`, 200);
  const waiting = createOperation({ clientMutationId: "waits", idempotencyKey: "waits" });
  await putLocalDbRecords("outbox", [...voids, sale, waiting]);

  const { outboxOperations } = await readSyncCenterSources("s1");
  const read = outboxOperations.map(({ clientMutationId }) => clientMutationId);
  const newest = voids.slice(-49).map(({ clientMutationId }) => clientMutationId);
  expect(read.sort()).toEqual([...newest, sale.clientMutationId, "waits"].sort());
});
