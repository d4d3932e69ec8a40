import type { Fields } from "../../core/rules/cloudValues";
import type { CollectionRef } from "../../core/rules/storeCollections";
import { toText } from "../../core/rules/text";
import type { FinanceRecord } from "../records/financeRecord";
import type { TurnSale } from "./turnSales";

/** What a saved workbook holds of a store, and can be deleted. */
export interface ExportedYear {
  storeId: string;
  /** Before its records were read: what was paid since isn't in it. */
  exportedAt: string;
  /** Without a network only this device's own records are in it: other tills may have more. */
  isWhole: boolean;
  records: readonly ExportedRecord[];
  /** What the new year begins with, of what carriers hold and couriers are owed. */
  openings: readonly FinanceRecord[];
  /**
   * The old movements of both, in groups that the cloud deletes in one step. Each has openings of its own among them,
   * which keep it from counting twice until then.
   */
  settledGroups: readonly (readonly CollectionRef[])[];
  /** For the turns that are still open when the books are closed. */
  turnSales: readonly TurnSale[];
}

export interface ExportedRecord extends CollectionRef {
  money: string;
}

/** Another text once somebody has voided it or changed its amount. To arrive in the cloud changes nothing of it. */
export function describeMoney({ status, paymentStatus, total, amount }: Fields): string {
  return [status, paymentStatus, total, amount].map(toText).join("|");
}
