import { asArray } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listStockRecords } from "../../goods/stock/stockRecords";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { getCloudCopies } from "../../local-first/sync/cloudCopies";
import type { SyncSession } from "../../local-first/sync/syncSession";
import type { PosOutboxPayload } from "../../sales/records/saleRecords";

const TRANSACTIONS = ["sale", "order", "layaway"];

const askedTurns = new WeakSet<readonly OutboxOperation[]>();

/**
 * Asks the cloud at once for what all sales of a pass need to know of it. What isn't foreseen here is read when it is
 * needed, and a damaged sale among them holds up no other.
 */
export function expectCloudReads(session: SyncSession, turn: readonly OutboxOperation[]): void {
  // A single record that an invited device may not see would make the cloud refuse the whole question.
  if (session.isInvitedDevice || askedTurns.has(turn)) return;
  askedTurns.add(turn);
  const copies = getCloudCopies(session);
  const payloads = turn
    .filter(({ entityType, operationType }) => operationType === "create" && TRANSACTIONS.includes(entityType))
    .map(({ payload }) => payload as unknown as PosOutboxPayload);
  const listIds = (field: "sale" | "order" | "layaway") => payloads.flatMap((payload) => payload[field]?.id ?? []);
  copies.expect("sales", listIds("sale"));
  copies.expect("orders", listIds("order"));
  copies.expect("layaways", listIds("layaway"));

  const inventory = session.listRecords<InventoryProduct>("inventory");
  const lines = payloads.flatMap(({ itemsToSell }) => asArray(itemsToSell));
  const stockIds = listStockRecords(lines, inventory).map(({ id }) => id);
  copies.expect("inventory", stockIds);
}
