import { shareRunning } from "../core/runtime/shareRunning";
import { getLocalDbRecord, putLocalDbRecord } from "./localDatabase";
import { readLocalDb, writeLocalDb } from "./localTransaction";
import { buildOutboxIdempotencyKey } from "./outbox";
import type { OutboxOperation } from "./outboxTypes";
import { shortenPayload } from "./payloadRecords";

/**
 * Versions before this one kept each sale whole in the outbox after it was sent: 150 MB after 50,000 of them. That room is
 * given back, once for each store.
 */
export const shortenSentSalesOnce = shareRunning(shortenSentSales);

/** Few enough that a sale which wants to be saved meanwhile doesn't wait. */
const TURN_SIZE = 25;

async function shortenSentSales(storeId: string): Promise<void> {
  const key = `outbox-repair:sent-sales-shortened:${storeId}`;
  if (!storeId || (await getLocalDbRecord("appMeta", key))) return;
  const ids = await listNewSales(storeId);
  for (let start = 0; start < ids.length; start += TURN_SIZE) {
    const turn = ids.slice(start, start + TURN_SIZE);
    await writeLocalDb(["outbox"], async (transaction) => {
      const shorten = async (id: string) => {
        const stored = await transaction.get<OutboxOperation>("outbox", id);
        if (stored?.status !== "synced" || stored.payload.isShortened) return;
        await transaction.put("outbox", { ...stored, payload: shortenPayload(stored.payload) });
      };
      await Promise.all(turn.map(shorten));
    });
  }
  await putLocalDbRecord("appMeta", { key, storeId });
}

async function listNewSales(storeId: string): Promise<string[]> {
  const starts = ["sale", "order", "layaway"].map(
    (entityType) => `${buildOutboxIdempotencyKey({ storeId, entityType, operationType: "create" })}:`,
  );
  const ids = await readLocalDb(["outbox"], (transaction) =>
    Promise.all(starts.map((start) => transaction.findKeys("outbox", "idempotencyKey", start))),
  );
  return ids.flat();
}
