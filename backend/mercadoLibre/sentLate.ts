import { hasSameContent } from "../../src/core/rules/fingerprint";
import { isVoid } from "../../src/core/rules/orderState";
import { listUntakenStock } from "../../src/goods/stock/missingUnits";
import { isOrderDispatched } from "../../src/sales/records/orderStatus";
import type { SaleItem } from "../../src/sales/records/saleItems";
import type { Draft } from "../draft";
import { accountTables, type Follower } from "../followWrites";
import { readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { readRowField } from "../rowFields";
import { takeLackedStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";
import { describeShortages } from "./arrivals";
import { SOLD_OUT } from "./issues";

/**
 * An order whose goods the shop didn't have is sent once they have come in. They leave the shelf with it, or the
 * marketplace and the tills would sell them again.
 */
export const lateOrderFollower: Follower = {
  table: accountTables("orders"),
  problem: "What an order had lacked is still on the shelf",
  follow(change, { table, key, ownerUid, before, after }) {
    const readStatus = (row: object | undefined) => row && readRowField(table, row, "status");
    if (readStatus(before) !== SOLD_OUT || !after || readStatus(after) === SOLD_OUT) return undefined;
    if (readRowField(table, after, "source") !== "mercadolibre") return undefined;
    return change((draft) => takeLackedGoods(draft, ownerUid, key));
  },
};

function takeLackedGoods(draft: Draft, ownerUid: string, orderId: string): void {
  const account = new PlainDocuments(draft, accountDataPath(ownerUid));
  const order = account.get("orders", orderId);
  if (!order || isVoid(order) || !isOrderDispatched(order)) return;
  const lines = readRecords(order, "items");
  const lacked = listUntakenStock(lines);
  if (lacked.length === 0) return;
  const { now } = draft;
  const storeId = readText(order, "storeId");
  const items = takeLackedStock({ account, storeId, now }, lines as unknown as SaleItem[]);
  // A note that somebody has written since stays.
  const isNoted = order.orderNote === describeShortages(lacked);
  const orderNote = isNoted ? describeShortages(listUntakenStock(items)) : readText(order, "orderNote");
  account.update("orders", orderId, { items, orderNote, updatedAt: now });
  // Once the marketplace has paid, a sale has the same lines. Whichever is voided gives back what was taken.
  const saleId = readText(order, "saleId");
  const sale = saleId ? account.get("sales", saleId) : undefined;
  if (sale && hasSameContent(sale.items, lines)) account.update("sales", saleId, { items, updatedAt: now });
  tellDevices(account, storeId, ["orders", "sales", "inventory"], { now, reason: "marketplace-order" });
}
