import type { Fields } from "./cloudValues";
import { firstText, toLowerText } from "./text";

/** What a withdrawal is taken from: what was earned, or what the goods had cost. */
export type BalanceAccount = "profit" | "capital";

export function getFinanceBalanceType({ withdrawalType, balanceType, type }: Fields): BalanceAccount {
  return readWord(withdrawalType, balanceType, type) === "capital" ? "capital" : "profit";
}

const INCOME_WORDS = ["income", "receipt", "inflow"];

/** Everything else has left the store. */
export function isFinanceIncome({ financeDirection, transactionType, operationType }: Fields): boolean {
  return INCOME_WORDS.includes(readWord(financeDirection, transactionType, operationType));
}

/** The store's accounts and what moves in them: neither profit nor capital. */
export function isWalletFinanceRecord({ financeScope, scope, type }: Fields): boolean {
  return (
    readWord(financeScope, scope) === "cash_on_delivery_wallet" ||
    ["payment_wallet", "store_delivery_wallet"].includes(readWord(financeScope, scope, type))
  );
}

const readWord = (...values: unknown[]) => toLowerText(firstText(...values)).trim();
