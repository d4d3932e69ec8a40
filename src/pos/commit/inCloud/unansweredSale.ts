/*
 * Rebuilds a sale's payload from server reads when the reply to saving it was lost. The cart's
 * identity leads findSoldCart to the sale, order or layaway, and the records tied to it are read
 * afterwards; null means that none of the three kinds was found.
 */
import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../../../core/backend/accountPaths";
import { isManualCartItem } from "../../../goods/stock/manualLines";
import { isDispatchStockPending } from "../../../sales/records/inventoryDispatch";
import type {
  DownPaymentFinanceRecord,
  LayawayRecord,
  OrderRecord,
  PosOutboxPayload,
  SaleRecord,
} from "../../../sales/records/saleRecords";
import type { SaleIdentity } from "../../sale/posSaleState";
import { findSoldCart, getSoldRecord } from "../onDevice/findSoldCart";

export interface KnownSale {
  payload: PosOutboxPayload;
  /** The record that the sale is known by. */
  sold: SaleRecord | OrderRecord | LayawayRecord;
}

/** Finds a sale in the cloud whose answer was lost. */
export async function findUnansweredSale(ownerUid: string, identity: SaleIdentity): Promise<KnownSale | null> {
  const read = async <Row extends object>(collection: string, id = ""): Promise<Row | null> => {
    if (!id) return null;
    // A read from the server fails without a network instead of answering from the cache, so being
    // offline can't pass for "not sold".
    const document = await getDocFromServer(ownerDoc(ownerUid, collection, id));
    return document.exists() ? ({ ...document.data(), id } as unknown as Row) : null;
  };
  const known = await findSoldCart(identity, read);
  if (!known) return null;
  const { order } = known;
  const sold = getSoldRecord(known);
  // A layaway saved under "m1" brings no order along, so "m1-order" is read too. An order whose
  // dispatch is still pending lists nothing to sell.
  const payload: PosOutboxPayload = {
    ...known,
    order: order ?? (await read<OrderRecord>("orders", `${sold.clientMutationId}-order`)),
    finance: await read<DownPaymentFinanceRecord>("finances", order?.madeToOrderDownPayment?.initialFinanceId),
    itemsToSell: order && isDispatchStockPending(order) ? [] : sold.items.filter((item) => !isManualCartItem(item)),
    inventoryPlan: [],
  };
  return { payload, sold };
}
