import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import type { PosOutboxPayload } from "../../sales/records/saleRecords";
import { listSoldSources } from "../commit/inCloud/soldSources";
import { closeCatalogInboxEntries } from "./catalogInboxEntries";
import { expectCloudReads } from "./expectedReads";
import { sendNewTransaction } from "./newTransaction";

/** A sale, with the order that it may bring, or an order alone. */
export const syncSaleOrOrderCreate: OutboxHandler = async (operation, session, turn = []) => {
  const payload = operation.payload as unknown as PosOutboxPayload;
  const { sale, order, finance, itemsToSell, inventoryPlan, cleanup } = payload;
  const ids = { saleId: sale?.id ?? "", orderId: order?.id ?? "" };
  const transaction = sale ?? order;
  // Without a record, nothing could be missing in the cloud, and the operation would wrongly count as sent.
  if (!transaction) return refuse("sale-create-payload-invalid", ids);

  const hasMadeToOrder = transaction.items?.some(({ madeToOrder }) => madeToOrder);
  expectCloudReads(session, turn);
  return sendNewTransaction(operation, session, {
    source: "local-first-pos",
    reason: "outbox-pos",
    records: [
      ...(sale ? [{ collection: "sales", record: sale } as const] : []),
      ...(order ? [{ collection: "orders", record: order } as const] : []),
      ...(finance ? [{ collection: "finances", record: finance, merge: true } as const] : []),
    ],
    deleted: listSoldSources(cleanup),
    lines: itemsToSell,
    // A sale that was recovered from its records has none. How much was there of what is made to order only the cloud knows.
    storedPlan: session.isInvitedDevice && inventoryPlan.length > 0 && !hasMadeToOrder ? inventoryPlan : undefined,
    afterwards: () => closeCatalogInboxEntries(operation, session),
    ids,
  });
};
