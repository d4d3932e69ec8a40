import { getFinanceBalanceType, isFinanceIncome, isWalletFinanceRecord } from "../../src/core/rules/financeMovements";
import { isAdministratorProfile } from "../../src/core/rules/permissions";
import { toNumber } from "../../src/core/rules/recordAmounts";
import { toText } from "../../src/core/rules/text";
import type { FinanceRecord } from "../../src/finance/records/financeRecord";
import { isOrderAdvance } from "../../src/finance/records/orderAdvances";
import { isOfCashOnDeliveryWallet } from "../../src/finance/wallets/cashOnDeliveryLedger";
import { isWalletConfiguration } from "../../src/finance/wallets/configuredWallets";
import { buildFinanceWalletMovement, isOfPaymentWallet } from "../../src/finance/wallets/financeMovements";
import { SYSTEM_PAYMENT_WALLETS } from "../../src/finance/wallets/paymentWallets";
import { accountant, administration, anyOf, either, orderKeeper, type Right, staff } from "./profileRights";
import { ownWorkOr, type RightsOfChange } from "./recordChange";

/** Who may add, change or delete a record of the store's money. */
export const correctFinance: RightsOfChange = (change) => {
  const { id, before, after } = change;
  const kinds = [before, after].flatMap((finance) => (finance ? readFinanceKind({ ...finance, id }) : []));
  const isOfOrder = ORDER_LINKS.some((field) => before?.[field]);
  const keeper = isOfOrder ? either(accountant, orderKeeper) : accountant;
  const isDaysWork = kinds.every((kind) => DAYS_WORK.includes(kind));
  // What a drawer has paid stays written down: once it is counted, nobody would notice that the money was never paid, or
  // a colleague would miss it.
  const isOfDrawer = Boolean(before?.shiftId);
  if (!after) {
    return isDaysWork && !isOfDrawer ? ownWorkOr(keeper)(change) : [either(keeper, anyOf("profiles_manage"))];
  }
  const correctors = isOfDrawer ? [keeper] : ownWorkOr(keeper)(change);
  return [...kinds.map((kind) => FINANCE_RIGHTS[kind]), ...(isDaysWork ? correctors : [])];
};

/** The right that each kind of record needs. */
const FINANCE_RIGHTS: Record<FinanceKind, Right> = {
  advance: () => true,
  newAccount: () => true,
  expense: staff,
  difference: either(accountant, administration),
  deposit: isAdministratorProfile,
  booking: accountant,
};

/** The kinds of records that their authors correct themselves. */
const DAYS_WORK: FinanceKind[] = ["advance", "newAccount", "expense"];

/** The fields that link a payment to an order. Whoever may change the order may change its payments and refunds. */
const ORDER_LINKS = ["orderId", "saleId", "layawayId", "orderNumber"];

/**
 * What a record does to the store's money. Whatever isn't known as part of somebody's daily work is a "booking", which
 * only those who keep the books may write.
 */
type FinanceKind =
  /** A customer pays for an order that doesn't count as sold yet. */
  | "advance"
  /** The store pays for goods. */
  | "expense"
  /** A till begins to receive transfers in another account. */
  | "newAccount"
  /** A shift began with less money than the last one had left, and somebody approved that. */
  | "difference"
  /** Somebody puts money into an account by hand. */
  | "deposit"
  | "booking";

/** Reads a record's kind by the rules of the finances themselves, since they know each field by several names. */
export function readFinanceKind(finance: FinanceRecord): FinanceKind {
  const movement = buildFinanceWalletMovement(finance);
  const comesIn = movement?.direction === "credit";
  const isArrival = movement?.sourceType === "cash_on_delivery_arrival";
  if (comesIn && (isArrival ? !isOfCashOnDeliveryWallet(finance) : isOfPaymentWallet(finance))) return "deposit";
  if (isWalletFinanceRecord(finance)) return !movement && isNewAccount(finance) ? "newAccount" : "booking";
  // Summaries add negative amounts as they are, so such a record would have the opposite effect.
  if (comesIn || toNumber(finance.amount) < 0) return "booking";
  if (isOrderAdvance(finance)) return isCapitalIncome(finance) ? "advance" : "booking";
  if (isFinanceIncome(finance)) return "booking";
  if (finance.type === "expense") return "expense";
  return finance.type === "profit" && toText(finance.authorizationLogId) ? "difference" : "booking";
}

const isCapitalIncome = (finance: FinanceRecord) =>
  isFinanceIncome(finance) && getFinanceBalanceType(finance) === "capital";

/**
 * The form of an account's id. Finances read ids without the spaces around them: "cash " would set up the drawer's
 * account anew.
 */
const ACCOUNT_ID = /^[\w-]{1,120}$/;

/**
 * Returns whether a record sets up a new account. Such a record has the account's id; with another id it would change
 * an account that exists already.
 */
const isNewAccount = (finance: FinanceRecord) =>
  isWalletConfiguration(finance) &&
  finance.walletId === finance.id &&
  ACCOUNT_ID.test(toText(finance.id)) &&
  !SYSTEM_PAYMENT_WALLETS.some(({ id }) => id === finance.id);
