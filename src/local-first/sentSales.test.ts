/*
 * Puts two new sales and a product edit into a fake outbox, marks one sale and the edit as synced,
 * runs the shortening for their store and reads all three back. The waiting sale and the synced
 * edit must come out whole: a pass that went by the status alone would cut the edit, and one that
 * went by the entity type alone would cut the waiting sale.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { getLocalDbRecord } from "./localDatabase";
import { enqueueOutboxOperation } from "./outbox";
import { setOutboxOperationStatus } from "./outboxStatus";
import { shortenSentSalesOnce } from "./sentSales";

test("only sales that were sent give back their room", async () => {
  const payloads = Object.fromEntries(
    ["sent", "waiting"].map((id) => [id, { transactionType: "sale", sale: { id, orderNumber: `Q-${id}`, items: [] } }]),
  );
  for (const [id, payload] of Object.entries(payloads)) {
    // The client mutation id is the sale's own id, so "sent" and "waiting" find the records again
    // below.
    const change = { entityType: "sale", operationType: "create", entityId: id, clientMutationId: id } as const;
    await enqueueOutboxOperation({ ...change, storeId: "centro", payload });
  }
  const edit = { entityType: "product", operationType: "update", clientMutationId: "edit" } as const;
  await enqueueOutboxOperation({ ...edit, storeId: "centro", payload: { product: { id: "cafe", name: "Café" } } });
  for (const id of ["sent", "edit"]) await setOutboxOperationStatus(id, "synced");

  await shortenSentSalesOnce("centro");
  const sale = { id: "sent", orderNumber: "Q-sent" };
  expect(await getLocalDbRecord("outbox", "sent")).toMatchObject({
    payload: { transactionType: "sale", sale, isShortened: true },
  });
  expect(await getLocalDbRecord("outbox", "waiting")).toMatchObject({ payload: payloads.waiting });
  expect(await getLocalDbRecord("outbox", "edit")).toMatchObject({ payload: { product: { name: "Café" } } });
});
