import { formatMoney, matchShownAmount, parseMoneyInput } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";

/** What the customer gets back of the cash that was typed; below nothing while it doesn't cover what is due. */
export function getCashChange(received: string, cashDue: number): number {
  return received ? withoutDust(matchShownAmount(parseMoneyInput(received), cashDue) - cashDue) : 0;
}

/** The beginning of a sale's notice: the change is counted out after the press that has emptied its field. */
export const describeCashChange = (change: number) => (change > 0 ? `Devuelta: ${formatMoney(change)}. ` : "");
