import type { StoreRow } from "../../core/rules/storeRow";
import type { OrderSourceType } from "../../core/rules/transactionLinks";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";
/** A record with all its own fields, and those that make an order of a sale and of store credit. */
export interface OrderListEntry extends StoreRow {
  sourceType: OrderSourceType;
  status: string;
  shipping?: unknown;
  inventoryDispatch?: unknown;
  localFirst?: LocalFirstRecordState;
}
