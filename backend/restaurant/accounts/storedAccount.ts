import { roundTo, sum } from "../../../src/core/rules/rounding";
import { type AccountDivision, type PaidShare, undivided } from "../../../src/restaurant/account/divideAccount";
import type { PaymentPart } from "../../../src/restaurant/account/restaurantAccount";
import type { RestaurantLoyaltySettings } from "../../../src/restaurant/loyalty/restaurantLoyaltyDomain";
import type { PaymentWallet } from "../../../src/sales/records/paymentWallet";
import { toStoreKey } from "../../storePlace";
import type { Restaurant } from "../openRestaurant";

/** Somebody who takes a restaurant's money. Both texts are empty when guests pay at home. */
export interface Cashier extends Restaurant {
  profile: { id: string; name: string };
}

/** Stands for the cashier where no profile of the restaurant is at work, as when guests pay at home. */
export const nobody = { id: "", name: "" };

/** The loyalty points of a check. */
export interface CheckPoints {
  /** The check's name, for when the check itself no longer exists. */
  label: string;
  customerId: string;
  consentVersion: string;
  consentAt: string;
  redeemed: number;
  discountAmount: number;
  /** Points given for the money that was paid. */
  awarded: number;
  /** The programme by which they were given. The restaurant may have another one by now. Missing in older rows. */
  awardedBy?: Pick<RestaurantLoyaltySettings, "earnPoints" | "earnSpendUnit">;
}

export interface StoredPayment {
  id: string;
  checkId: string;
  checkLabel: string;
  /** The whole amount, including the tip. */
  amount: number;
  tipAmount: number;
  breakdown: PaymentPart[];
  refundedAmount: number;
  /** The part of `refundedAmount` that was given back of the tip, because its guest didn't want to leave one. */
  returnedTip?: number;
  /** Each time that money was given back, with the reason, and the cashier's turn that gave it if there was one. */
  reversals: { type: string; amount: number; reason: string; at: string; profileId: string; turnId?: string }[];
  /** How much of each dish the payment is for, by the dish's id. */
  dishes: Record<string, number>;
  saleId: string;
  /**
   * The store's account that a transfer went to. Missing if there was no transfer, or if it went to no particular
   * account.
   */
  transferAccount?: PaymentWallet;
  /** The cash shift in which the payment was taken. Missing if there was none. */
  shiftId?: string;
  at: string;
  profileId: string;
}

interface Adjustment {
  /** The check whose rest won't be charged. Missing if the adjustment is for the whole account. */
  checkId?: string;
  discountAmount: number;
  chargeAmount: number;
  reason: string;
  at: string;
  profileId: string;
}

/** How the guests of one visit pay. What they ordered is in their orders, which hold the account's id. */
export interface StoredAccount {
  division: AccountDivision;
  /** Discounts and charges, with who entered them and why. The newest comes last. */
  adjustments: Adjustment[];
  points: Record<string, CheckPoints>;
  /** What won't be charged of a check, by the check's id. */
  waived?: Record<string, number>;
  /** The checks that were paid, by their ids. */
  paidShares?: Record<string, PaidShare>;
  payments: StoredPayment[];
}

/** The table of the accounts. No client reads or writes it, and its rows are deleted with their store. */
export const ACCOUNT_TABLE = "restaurant-accounts";

const toKey = ({ place }: Restaurant, accountId: string) => `${toStoreKey(place)}/${accountId}`;

export const readStoredAccount = (restaurant: Restaurant, accountId: string): StoredAccount =>
  restaurant.draft.get<StoredAccount>(ACCOUNT_TABLE, toKey(restaurant, accountId)) ?? {
    division: undivided,
    adjustments: [],
    points: {},
    payments: [],
  };

export function keepStoredAccount(restaurant: Restaurant, accountId: string, account: StoredAccount): void {
  restaurant.draft.set(ACCOUNT_TABLE, toKey(restaurant, accountId), account);
}

/** Forgets that a check was paid, so that its own guests owe what it asks for again, and nobody else at the table. */
export const forgetPaidCheck = (account: StoredAccount, checkId: string): StoredAccount => ({
  ...account,
  paidShares: Object.fromEntries(Object.entries(account.paidShares ?? {}).filter(([id]) => id !== checkId)),
});

/**
 * Returns what is left of a payment. Money that was given back reduces the consumption first, and the tip last, unless it
 * was the tip.
 */
export function getKeptMoney({ amount, tipAmount, refundedAmount, returnedTip = 0 }: StoredPayment): {
  consumption: number;
  tip: number;
} {
  const consumption = Math.max(0, roundTo(amount - tipAmount - refundedAmount + returnedTip, 2));
  return { consumption, tip: roundTo(amount - refundedAmount - consumption, 2) };
}

/** Counts how much of a dish is paid. The part whose money was given back is open again. */
export function countSoldQuantity(payments: readonly StoredPayment[], dishId: string): number {
  return sum(
    payments.map((payment) => {
      const consumption = payment.amount - payment.tipAmount;
      const left = consumption ? getKeptMoney(payment).consumption / consumption : 0;
      return (payment.dishes[dishId] ?? 0) * left;
    }),
  );
}
