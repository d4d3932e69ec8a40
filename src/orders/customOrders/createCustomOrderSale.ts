import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import { findCustomOrderSale, shouldCreateCustomOrderSale } from "../../sales/customOrders/customOrderState";
import type { CustomOrderStatus } from "../../sales/customOrders/customOrderStatuses";
import type { RecordServices } from "../../sales/records/recordServices";
import { isSaleOfOrder } from "../../sales/records/saleOrderLinks";
import { buildCustomOrderSaleRecord } from "./customOrderSale";
import type { SaveCustomOrder } from "./saveCustomOrder";

/** What this needs of the application, read at the moment of use. */
interface CustomOrderSaleShell {
  readSituation(): {
    activeStoreId: string;
    selectedProfile: { id: string; name: string } | null;
    sales: readonly StoreRow[];
    canReachCloud: boolean;
    /** When the store's books were last closed. */
    financesClosedAt: unknown;
  };
  saveCustomOrderLocalFirst: SaveCustomOrder;
  onCloudRecordsWritten(collection: "sales", records: StoreRow[], reason: string): void;
  onRecordNeededInCloud: RecordServices["onRecordNeededInCloud"];
}

export type CustomOrderSaleResult =
  | { created: boolean; reason?: "existing-sale"; sale: StoreRow; order: StoreRow }
  | { created: false; reason: "not-finalizable" | "offline-or-missing-firestore"; sale?: undefined };

/**
 * Counts an order as a sale once its work is done and paid:
 *
 *   not due yet, or voided ──► nothing
 *   paid in a closed year  ──► nothing: its money was counted there
 *   sold before            ──► its sale is named, also without a network
 *   else                   ──► a sale of its own, which only the cloud can make: another device may be at it too
 */
export async function createCustomOrderSale(
  order: StoreRow,
  status: Partial<CustomOrderStatus> | undefined,
  shell: CustomOrderSaleShell,
): Promise<CustomOrderSaleResult> {
  if (!shouldCreateCustomOrderSale(order, status)) return { created: false, reason: "not-finalizable" };
  const { sales, canReachCloud, financesClosedAt, ...who } = shell.readSituation();
  const known = findCustomOrderSale(order, sales);
  if (!known && isInClosedBooks(order, financesClosedAt)) return { created: false, reason: "not-finalizable" };
  if (!known && !canReachCloud) return { created: false, reason: "offline-or-missing-firestore" };
  if (!known) await shell.onRecordNeededInCloud("orders", order);
  const { sale, created } = known ? { sale: known, created: false } : await sellInCloud(order, who);
  // Whoever voided the sale gave its money back, so the order isn't counted anew.
  if (!sale || isVoid(sale)) return { created: false, reason: "not-finalizable" };

  if (created) shell.onCloudRecordsWritten("sales", [sale], "custom-order-sale-created");
  const link = { id: sale.id, date: firstText(sale.date), paymentMethod: firstText(sale.paymentMethod) };
  const saved = await shell.saveCustomOrderLocalFirst({ order, customOrder: toFields(order.customOrder), sale: link });
  return { created, sale, order: saved.order, ...(!created && { reason: "existing-sale" }) };
}

type Seller = Omit<ReturnType<CustomOrderSaleShell["readSituation"]>, "sales" | "canReachCloud" | "financesClosedAt">;

/** Makes the sale in the cloud. Undefined for an order that is gone or voided by now. */
function sellInCloud(shown: StoreRow, who: Seller): Promise<{ sale?: StoreRow; created: boolean }> {
  const orderDoc = accountDoc("orders", shown.id);
  return awaitCloudWrite(() =>
    runCloudTransaction(orderDoc.firestore, async (transaction) => {
      const stored = (await transaction.get(orderDoc)).data();
      if (!stored || isVoid(stored)) return { created: false };
      const order = { ...shown, ...stored, id: shown.id };
      const readSale = async (id: string): Promise<StoreRow | undefined> => {
        const sale = isValidDocumentId(id) && (await transaction.get(accountDoc("sales", id))).data();
        return sale ? { ...sale, id } : undefined;
      };
      // This device may not have read the sale yet, or an answer got lost.
      const named = await readSale(firstText(stored.saleId));
      if (named && isSaleOfOrder(named, order)) return { sale: named, created: false };
      const now = getCloudTime();
      const sale = buildCustomOrderSaleRecord({ ...who, order: named ? { ...order, saleId: "" } : order, now });
      const earlier = await readSale(sale.id);
      if (earlier) return { sale: earlier, created: false };
      transaction.set(accountDoc("sales", sale.id), sale);
      transaction.update(orderDoc, { saleId: sale.id, paymentStatus: "paid", updatedAt: now });
      return { sale, created: true };
    }),
  );
}
