import type { Fields } from "../../core/rules/cloudValues";
import type { OrderRecord, SaleRecord } from "../../sales/records/saleRecords";

/**
 * Money that moved other than by a sale: withdrawals, expenses, advances and the settings of accounts. Older versions
 * and other devices wrote some of them, so every field has to be checked when it is read.
 */
export interface FinanceRecord extends Fields {
  id: string;
  storeId?: string;
}

/** What another part of the application changes in the finances. */
export interface FinanceChanges {
  /** Records that are new or have a new amount. */
  saved: readonly FinanceRecord[];
  removed: readonly FinanceRecord[];
}

/** What a restaurant's functions write into its sales, besides. */
type RestaurantField =
  | "restaurantAccountId"
  | "restaurantCheckId"
  | "restaurantSource"
  | "businessDate"
  | "serviceChargeAmount"
  | "tipAmount"
  | "tableLabel"
  | "tableNumber"
  | "channel";

/** What becomes of a sale once its order is delivered, and the names that older versions gave to some fields. */
type OtherField =
  | "orderId"
  | "sourceOrderId"
  | "deliveredFromOrderId"
  | "financeSourceType"
  | "deliveredAt"
  | "delivery"
  | "totalAmount"
  | "amount"
  | "paymentType"
  | "invoiceNumber"
  | "invoiceCode"
  | "profileName"
  | "cashierName"
  | "customerPhone"
  | "customerDocument"
  | "customerEmail";

type FinanceSaleField = keyof SaleRecord | keyof OrderRecord | RestaurantField | OtherField;

/** A sale, or a paid order in the same form. Both count in the finances, and every field is checked when it is read. */
export type FinanceSale = { id: string; storeId?: string } & {
  [Name in Exclude<FinanceSaleField, "id" | "storeId">]?: unknown;
};
