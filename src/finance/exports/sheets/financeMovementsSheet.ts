/*
 * Turns finance records into the rows of one sheet, sorted by date, or into a single row that says
 * there are none.
 */
import { toAmount } from "../../../core/rules/recordAmounts";
import { firstText } from "../../../core/rules/text";
import type { FinanceRecord } from "../../records/financeRecord";
import type { SheetRow } from "../worksheet";
import { sortByDate } from "./capitalProfitSheet";
import { getFinanceNote, getFinanceReference, getRecordDate } from "./cells";

/** All movements that were entered by hand, including those of accounts, the oldest first. */
export function buildFinanceMovementRows(finances: readonly FinanceRecord[]): SheetRow[] {
  // Records whose amount comes to zero are left out; negative amounts stay.
  const rows = finances
    .filter(({ amount }) => toAmount(amount) !== 0)
    .map((finance) => {
      // The account is the first of four fields that has a text, so a wallet's name wins over the
      // kind of balance.
      const { walletName, balanceType, withdrawalType, financeScope, profileName, type } = finance;
      return {
        Fecha: getRecordDate(finance),
        Tipo: firstText(type) || "-",
        Cuenta: firstText(walletName, balanceType, withdrawalType, financeScope) || "-",
        Referencia: getFinanceReference(finance),
        Detalle: getFinanceNote(finance),
        Administrador: firstText(profileName) || "Admin",
        Valor: toAmount(finance.amount),
      };
    });
  return rows.length ? sortByDate(rows) : [{ Estado: "Sin movimientos manuales de finanzas" }];
}
