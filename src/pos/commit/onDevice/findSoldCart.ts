import { toFields } from "../../../core/rules/cloudValues";
import type { LocalTransaction } from "../../../local-first/localWork";
import { listWaitingOperations } from "../../../local-first/outboxQueue";
import type { LayawayRecord, OrderRecord, PosOutboxPayload, SaleRecord } from "../../../sales/records/saleRecords";
import type { SaleIdentity } from "../../sale/posSaleState";
import { getRecordId } from "../../sale/saleIdentity";

export type SoldCart = Pick<PosOutboxPayload, "transactionType" | "sale" | "order" | "layaway">;

/** Reads records from the device, from one of its transactions, or from the cloud. */
type ReadRecord = <Row extends object>(
  collection: "sales" | "orders" | "layaways",
  id: string,
) => Promise<Row | null | undefined>;

/**
 * Finds the sale that a cart has become, in this window or another. It may have been paid in another way than is chosen
 * now, and so be another kind of record: each kind is searched.
 */
export async function findSoldCart(identity: SaleIdentity, read: ReadRecord): Promise<SoldCart | undefined> {
  const [sale, order, layaway] = await Promise.all([
    read<SaleRecord>("sales", getRecordId(identity, "sale")),
    read<OrderRecord>("orders", getRecordId(identity, "order")),
    read<LayawayRecord>("layaways", getRecordId(identity, "layaway")),
  ]);
  if (sale) return { transactionType: "sale", sale };
  if (layaway) return { transactionType: "layaway", layaway };
  return order ? { transactionType: "order", order } : undefined;
}

/**
 * Finds the sale in which this device has charged a saved cart, while the cloud doesn't know of it. Another window can still
 * show the cart, and after a power cut it is back in its list: each time it is loaded as a new sale.
 */
export async function findSaleOfSavedCart(
  savedCartId: string,
  transaction: LocalTransaction,
): Promise<SoldCart | undefined> {
  if (!savedCartId) return undefined;
  const sale = (await listWaitingOperations(transaction)).find(
    ({ operationType, payload }) => operationType === "create" && toFields(payload.cleanup).savedCartId === savedCartId,
  );
  return sale && (sale.payload as unknown as PosOutboxPayload);
}

/** The record that a transaction is known by. */
export function getSoldRecord({ sale, layaway, order }: SoldCart): SaleRecord | LayawayRecord | OrderRecord {
  const sold = sale ?? layaway ?? order;
  if (!sold) throw new Error("pos-transaction-without-record");
  return sold;
}
