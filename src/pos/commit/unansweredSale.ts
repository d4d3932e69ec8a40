import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { isDispatchStockPending } from "../records/inventoryDispatch";
import { isManualCartItem } from "../records/saleItems";
import type {
  DownPaymentFinanceRecord,
  LayawayRecord,
  OrderRecord,
  PosOutboxPayload,
  SaleRecord,
} from "../records/saleRecords";
import type { SaleIdentity } from "../sale/posSaleState";
import { getRecordId } from "../sale/saleIdentity";

export interface KnownSale {
  payload: PosOutboxPayload;
  /** The record that it is known by. */
  sold: SaleRecord | OrderRecord | LayawayRecord;
}

/**
 * What the cloud has of a sale whose answer got lost. Somebody may have chosen another way to pay since, and it would be
 * another kind of record: each kind is looked for.
 */
export async function findUnansweredSale(ownerUid: string, identity: SaleIdentity): Promise<KnownSale | null> {
  const read = async <Row extends object>(collection: string, id = ""): Promise<Row | null> => {
    if (!id) return null;
    const document = await getDocFromServer(ownerDoc(ownerUid, collection, id));
    return document.exists() ? ({ ...document.data(), id } as unknown as Row) : null;
  };
  const [sale, order, layaway] = await Promise.all([
    read<SaleRecord>("sales", getRecordId(identity, "sale")),
    read<OrderRecord>("orders", getRecordId(identity, "order")),
    read<LayawayRecord>("layaways", getRecordId(identity, "layaway")),
  ]);
  const sold = sale ?? layaway ?? order;
  if (!sold) return null;
  const payload: PosOutboxPayload = {
    transactionType: sale ? "sale" : layaway ? "layaway" : "order",
    sale,
    order: order ?? (await read<OrderRecord>("orders", `${sold.clientMutationId}-order`)),
    layaway: layaway ?? undefined,
    finance: await read<DownPaymentFinanceRecord>("finances", order?.madeToOrderDownPayment?.initialFinanceId),
    itemsToSell: order && isDispatchStockPending(order) ? [] : sold.items.filter((item) => !isManualCartItem(item)),
    inventoryPlan: [],
  };
  return { payload, sold };
}
