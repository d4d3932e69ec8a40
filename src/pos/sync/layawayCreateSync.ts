/*
 * Sends a sale on store credit from the outbox to the cloud, as a layaway and an order in one
 * transaction. Restored credit branches off first and goes through the restore handlers instead,
 * so it neither passes the payload check nor reaches sendNewTransaction.
 */
import { trackLocalSummaryUpdate } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { createRestoreHandler } from "../../local-first/sync/restoredRecordSync";
import type { PosOutboxPayload } from "../../sales/records/saleRecords";
import { listSoldSources } from "../commit/inCloud/soldSources";
import { closeCatalogInboxEntries } from "./catalogInboxEntries";
import { expectCloudReads } from "./expectedReads";
import { sendNewTransaction } from "./newTransaction";

const restoreLayaway = createRestoreHandler("layaways");
const restoreOrder = createRestoreHandler("orders");

/** Earlier versions sent credit that came back from a backup together with its order, and it may still wait. */
const restoreCredit: OutboxHandler = async (operation, session) => {
  const orderId = toText(toFields(operation.payload.order).id);
  // The order goes first, as a copy of the operation addressed to it; if that throws, the layaway
  // isn't attempted. Credit without an order id restores the layaway alone.
  if (orderId) await restoreOrder({ ...operation, entityType: "order", entityId: orderId }, session);
  return restoreLayaway(operation, session);
};

/** A sale on store credit, with the order that shows it among the others. */
export const syncLayawayCreate: OutboxHandler = async (operation, session, turn = []) => {
  if (operation.payload.isRestored) return restoreCredit(operation, session);
  const payload = operation.payload as unknown as PosOutboxPayload;
  const { layaway, order, itemsToSell, cleanup } = payload;
  // The empty fallbacks let a refusal still name the half that is there: a layaway "a" without an
  // order gives layawayId "a" and orderId "".
  const ids = { layawayId: layaway?.id ?? "", orderId: order?.id ?? "" };
  if (!layaway || !order) return refuse("layaway-create-payload-invalid", ids);
  // The first call for a turn asks for all its sales, and later calls with the same array return
  // at once.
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
    afterwards: () => closeCatalogInboxEntries(operation, session),
    ids,
  });
  // A conflict leaves the summary count alone.
  if (!result.conflict) {
    trackLocalSummaryUpdate({ storeId: operation.storeId, module: "layaways", operation: "create-synced", count: 1 });
  }
  return result;
};
