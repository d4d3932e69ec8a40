/*
 * Gives the "charges" section the records with that direction, and other sections the rest.
 */
import type { DebtSection } from "../debtPanel";
import type { FinanceDebtRecord } from "./debtRecord";

export const listSectionRecords = (records: readonly FinanceDebtRecord[], section: DebtSection): FinanceDebtRecord[] =>
  records.filter(({ direction }) => (direction === "charge") === (section === "charges"));
