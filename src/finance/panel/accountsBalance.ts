import { isFinanceIncome, isWalletFinanceRecord } from "../../core/rules/financeMovements";
import { roundMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { getPaidBefore, sumPayouts } from "../drawer/payouts";
import type { FinanceRecord } from "../records/financeRecord";
import { isOrderAdvance } from "../records/orderAdvances";
import { buildCashOnDeliveryFinanceMovement, isOfCashOnDeliveryWallet } from "../wallets/cashOnDeliveryLedger";
import { buildFinanceWalletMovement, isOfPaymentWallet } from "../wallets/financeMovements";
import type { WalletChange } from "../wallets/walletMovements";
import type { FinanceFigures } from "./financePanel";

/** Compares where the store's money is with where it came from. */
export interface AccountsBalance {
  inAccounts: number;
  /** Collected by carriers at the buyers' doors, but not handed over yet. */
  collected: number;
  /** Paid by buyers for the store's own couriers, who haven't received it yet. */
  forCouriers: number;
  /**
   * The price of guides that still have to be bought for goods already sold. Negative when guides were bought for
   * orders that aren't paid yet.
   */
  forGuides: number;
  /** Paid out of a restaurant's drawer for purchases that nobody has entered yet. */
  forPurchases: number;
  /** What accounts still begin with since before the last closing, until the owner writes what they have now. */
  outdatedOpenings: number;
  /** Profit and capital: what the owner can take out. */
  available: number;
  /**
   * 0 when every movement was recorded. Otherwise money lies in an account without a known origin, or the other way
   * round.
   */
  difference: number;
}

type ComparedFigures = Pick<
  FinanceFigures,
  | "paymentWallets"
  | "cashOnDeliveryWallet"
  | "deliveryWallet"
  | "shippingShare"
  | "paidForPurchases"
  | "outdatedOpenings"
  | "totalAvailable"
>;

/**
 *   in accounts + collected − for couriers − for guides + for purchases − outdated openings = profit + capital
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
    forPurchases: figures.paidForPurchases,
    outdatedOpenings: figures.outdatedOpenings,
  };
  const { inAccounts, collected, forCouriers, forGuides, forPurchases, outdatedOpenings } = parts;
  const own = inAccounts + collected - forCouriers - forGuides + forPurchases - outdatedOpenings;
  return { ...parts, available, difference: roundMoney(own - available) };
}

/** Explains a difference between the accounts and what can be taken out. */
export interface DifferenceSources {
  /** Deposits into accounts by hand, less withdrawals by hand. */
  byHand: number;
  /**
   * Withdrawals that don't say which account the money left, less such deposits. Older versions recorded purchases,
   * payments of debts and what carriers handed over in this way.
   */
  unplaced: number;
}

export function explainDifference(finances: readonly FinanceRecord[]): DifferenceSources {
  const sources = { byHand: sumPayouts(finances), unplaced: 0 };
  for (const finance of finances) {
    const movement = buildFinanceWalletMovement(finance);
    if (!movement) sources.unplaced += getUnplacedAmount(finance);
    else if (isOfPaymentWallet(finance)) sources.byHand += getSignedAmount(movement);
    // The payout has its reason now.
    sources.byHand += getPaidBefore(finance);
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
  const amount = toAmount(finance.amount) - getPaidBefore(finance);
  return isFinanceIncome(finance) ? -amount : amount;
}
