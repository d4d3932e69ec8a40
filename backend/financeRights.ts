import { getFinanceBalanceType, isFinanceIncome, isWalletFinanceRecord } from "../src/core/rules/financeMovements";
import { toNumber } from "../src/core/rules/recordAmounts";
import { toText } from "../src/core/rules/text";
import type { FinanceRecord } from "../src/finance/records/financeRecord";
import { isOrderAdvance } from "../src/finance/records/orderAdvances";
import { isOfCashOnDeliveryWallet } from "../src/finance/wallets/cashOnDeliveryLedger";
import { isWalletConfiguration } from "../src/finance/wallets/configuredWallets";
import { buildFinanceWalletMovement, isOfPaymentWallet } from "../src/finance/wallets/financeMovements";
import { SYSTEM_PAYMENT_WALLETS } from "../src/finance/wallets/paymentWallets";

/** What a record does to the store's money. All that isn't known as part of somebody's day is for who keeps the books. */
export type FinanceKind =
  /** A customer pays for an order before it counts as sold. */
  | "advance"
  /** Goods are paid for. */
  | "expense"
  /** A till begins to take transfers to another account. */
  | "newAccount"
  /** A turn began with less than the last one had left: somebody agreed to that. */
  | "difference"
  /** Somebody puts money into an account by hand. */
  | "deposit"
  | "booking";

/** By what the finances themselves read in it, since they know each field by several names. */
export function readFinanceKind(finance: FinanceRecord): FinanceKind {
  const movement = buildFinanceWalletMovement(finance);
  const comesIn = movement?.direction === "credit";
  const isArrival = movement?.sourceType === "cash_on_delivery_arrival";
  if (comesIn && (isArrival ? !isOfCashOnDeliveryWallet(finance) : isOfPaymentWallet(finance))) return "deposit";
  if (isWalletFinanceRecord(finance)) return !movement && isNewAccount(finance) ? "newAccount" : "booking";
  // Summaries add what is below 0 as it stands: it would go the other way.
  if (comesIn || toNumber(finance.amount) < 0) return "booking";
  if (isOrderAdvance(finance)) return isCapitalIncome(finance) ? "advance" : "booking";
  if (isFinanceIncome(finance)) return "booking";
  if (finance.type === "expense") return "expense";
  return finance.type === "profit" && toText(finance.authorizationLogId) ? "difference" : "booking";
}

const isCapitalIncome = (finance: FinanceRecord) =>
  isFinanceIncome(finance) && getFinanceBalanceType(finance) === "capital";

/** Its record is named after it. One of another name would set up an account that is there already. */
const isNewAccount = (finance: FinanceRecord) =>
  isWalletConfiguration(finance) &&
  finance.walletId === finance.id &&
  !SYSTEM_PAYMENT_WALLETS.some(({ id }) => id === finance.id);
