import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { syncRestoredCredit } from "../../customers/sync/restoredCreditSync";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import type { PosOutboxPayload } from "../../sales/records/saleRecords";
import { listSoldSources } from "../commit/soldSources";
import { closeCatalogInboxEntries } from "./catalogInboxEntries";
import { expectCloudReads } from "./expectedReads";
import { sendNewTransaction } from "./newTransaction";

/** A sale on store credit, with the order that shows it among the others. */
export const syncLayawayCreate: OutboxHandler = async (operation, session, turn = []) => {
  if (operation.payload.isRestored) return syncRestoredCredit(operation, session);
  const payload = operation.payload as unknown as PosOutboxPayload;
  const { layaway, order, itemsToSell, cleanup } = payload;
  const ids = { layawayId: layaway?.id ?? "", orderId: order?.id ?? "" };
  if (!layaway || !order) return refuse("layaway-create-payload-invalid", ids);
  expectCloudReads(session, turn);
  const result = await sendNewTransaction(operation, session, {
    source: "local-first-layaway",
    reason: "outbox-layaway-create",
    records: [
      { collection: "layaways", record: layaway },
      { collection: "orders", record: order },
    ],
    deleted: listSoldSources(cleanup),
    lines: itemsToSell,
    afterwards: () => closeCatalogInboxEntries(payload),
    ids,
  });
  if (!result.conflict) {
    trackLocalSummaryUpdate({ storeId: operation.storeId, module: "layaways", operation: "create-synced", count: 1 });
  }
  return result;
};
