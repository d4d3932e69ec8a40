import type { Fields } from "../../core/rules/cloudValues";
import type { CollectionRef } from "../../core/rules/storeCollections";
import { toText } from "../../core/rules/text";
import type { FinanceRecord } from "../records/financeRecord";
import type { TurnSale } from "./turnSales";

/** The contents of a saved workbook, which may now be deleted. */
export interface ExportedYear {
  storeId: string;
  /** The time just before the records were read. Later payments aren't in the workbook. */
  exportedAt: string;
  /** False without a network: the workbook then has only this device's records, and other tills may have more. */
  isWhole: boolean;
  records: readonly ExportedRecord[];
  /** The balances of carriers and couriers with which the new year begins. */
  openings: readonly FinanceRecord[];
  /**
   * Old movements of these balances, in groups that the cloud deletes in one step. Each group includes counterparts
   * that cancel it out until then.
   */
  settledGroups: readonly (readonly CollectionRef[])[];
  /** What lies in drawers, or has left them, by the sales and movements that are deleted. */
  turnSales: readonly TurnSale[];
}

export interface ExportedRecord extends CollectionRef {
  money: string;
}

/** Changes when somebody voids a record or changes its amount, but not when it merely reaches the cloud. */
export function describeMoney({ status, paymentStatus, total, amount }: Fields): string {
  return [status, paymentStatus, total, amount].map(toText).join("|");
}
