import { isFinanceIncome, isWalletFinanceRecord } from "../../core/rules/financeMovements";
import { roundMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import type { FinanceRecord } from "../records/financeRecord";
import { isOrderAdvance } from "../records/orderAdvances";
import { buildCashOnDeliveryFinanceMovement, isOfCashOnDeliveryWallet } from "../wallets/cashOnDeliveryLedger";
import { buildFinanceWalletMovement, isOfPaymentWallet } from "../wallets/financeMovements";
import type { WalletChange } from "../wallets/walletMovements";
import type { FinanceFigures } from "./financePanel";

/** The store's money from both ends: where it lies, and what it comes from. */
export interface AccountsBalance {
  inAccounts: number;
  /** Collected at buyers' doors, and not handed over yet. */
  collected: number;
  /** What buyers paid the store's own couriers, and they haven't got yet. */
  forCouriers: number;
  /** Guides that are still to be bought for what is sold. Below 0 where they were bought for orders that aren't paid yet. */
  forGuides: number;
  /** What was in the accounts before Quorvi knew them, or came over from the last closed year. */
  openingBalances: number;
  /** Profit and capital: what the store can take out. */
  available: number;
  /** What lies somewhere without having come from anywhere, or the other way round. 0 when all was noted. */
  difference: number;
}

type ComparedFigures = Pick<
  FinanceFigures,
  "paymentWallets" | "cashOnDeliveryWallet" | "deliveryWallet" | "shippingShare" | "totalAvailable"
>;

/**
 *   in accounts + collected − for couriers − for guides − opening balances = profit + capital
 *
 * Whatever moves money changes both sides by the same, or two parts of one side. Only money that somebody puts into an
 * account or takes out of it by hand, without a reason that the books know, leaves a difference.
 */
export function compareAccounts(figures: ComparedFigures): AccountsBalance {
  const { paymentWallets, cashOnDeliveryWallet, deliveryWallet, shippingShare, totalAvailable: available } = figures;
  const sumAccounts = (read: (account: (typeof paymentWallets)[number]) => number) =>
    paymentWallets.reduce((sum, account) => sum + read(account), 0);
  const settledShipping =
    sumAccounts((account) => account.settledShipping) +
    cashOnDeliveryWallet.settledShipping +
    deliveryWallet.settledShipping;
  const parts = {
    inAccounts: sumAccounts(({ balance }) => balance),
    collected: cashOnDeliveryWallet.balance,
    forCouriers: deliveryWallet.balance,
    forGuides: shippingShare - settledShipping,
    openingBalances:
      sumAccounts(({ openingBalance }) => openingBalance) +
      cashOnDeliveryWallet.carriedOver -
      deliveryWallet.carriedOver,
  };
  const { inAccounts, collected, forCouriers, forGuides, openingBalances } = parts;
  const own = inAccounts + collected - forCouriers - forGuides - openingBalances;
  return { ...parts, available, difference: roundMoney(own - available) };
}

/** Where a difference comes from. */
export interface DifferenceSources {
  /** What somebody has put into the accounts by hand, less what was taken out of them like that. */
  byHand: number;
  /**
   * What has left the store without a word about the account, less what came in like that. Older versions noted purchases,
   * payments of debts and what carriers handed over so.
   */
  unplaced: number;
}

export function explainDifference(finances: readonly FinanceRecord[]): DifferenceSources {
  const sources = { byHand: 0, unplaced: 0 };
  for (const finance of finances) {
    const movement = buildFinanceWalletMovement(finance);
    if (!movement) sources.unplaced += getUnplacedAmount(finance);
    else if (isOfPaymentWallet(finance)) sources.byHand += getSignedAmount(movement);
  }
  return sources;
}

const getSignedAmount = ({ direction, amount }: WalletChange) => (direction === "credit" ? amount : -amount);

function getUnplacedAmount(finance: FinanceRecord): number {
  if (isOrderAdvance(finance)) return 0;
  if (isOfCashOnDeliveryWallet(finance)) {
    const movement = buildCashOnDeliveryFinanceMovement(finance);
    return movement && !movement.carriedOver ? getSignedAmount(movement) : 0;
  }
  if (isWalletFinanceRecord(finance)) return 0;
  return isFinanceIncome(finance) ? -toAmount(finance.amount) : toAmount(finance.amount);
}
