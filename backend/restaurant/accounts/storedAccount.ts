import { roundTo, sum } from "../../../src/core/rules/rounding";
import { type AccountDivision, undivided } from "../../../src/restaurant/account/divideAccount";
import type { PaymentPart } from "../../../src/restaurant/account/restaurantAccount";
import type { PaymentWallet } from "../../../src/sales/records/paymentWallet";
import { toStoreKey } from "../../accessRules";
import type { Restaurant } from "../openRestaurant";

/** Somebody who takes a restaurant's money. Guests who pay at home meet nobody: both are empty then. */
export interface Cashier extends Restaurant {
  profile: { id: string; name: string };
}

/** What a check has to do with its guest's points. */
export interface CheckPoints {
  /** The check's name, for when nothing else is left of it. */
  label: string;
  customerId: string;
  consentVersion: string;
  consentAt: string;
  redeemed: number;
  discountAmount: number;
  /** Given for the money that was paid. */
  awarded: number;
}

export interface StoredPayment {
  id: string;
  checkId: string;
  checkLabel: string;
  /** All of it, with the tip. */
  amount: number;
  tipAmount: number;
  breakdown: PaymentPart[];
  refundedAmount: number;
  /** What somebody called its return. */
  reversals: { type: string; amount: number; reason: string; at: string; profileId: string }[];
  /** How much of each dish it has paid for. */
  dishes: Record<string, number>;
  saleId: string;
  /** The store's account that a transfer went to. Absent for transfers in general, and without one. */
  transferAccount?: PaymentWallet;
  /** The cash shift in which it was taken. Absent where there was none. */
  shiftId?: string;
  at: string;
  profileId: string;
}

/** How the guests of one visit pay. What they ordered stands in their orders, which have the account's id. */
export interface StoredAccount {
  division: AccountDivision;
  /** Who took something off or added it, and why. The newest is the last. */
  adjustments: { discountAmount: number; chargeAmount: number; reason: string; at: string; profileId: string }[];
  points: Record<string, CheckPoints>;
  payments: StoredPayment[];
}

/** No client reads or writes it. Its rows go with their store. */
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

/** What is left of a payment. A part that was given back was consumption first: the tip goes last. */
export function getKeptMoney({ amount, tipAmount, refundedAmount }: StoredPayment): {
  consumption: number;
  tip: number;
} {
  const consumption = Math.max(0, roundTo(amount - tipAmount - refundedAmount, 2));
  return { consumption, tip: roundTo(amount - refundedAmount - consumption, 2) };
}

/** How much of a dish is paid: what was given back is open again. */
export function countSoldQuantity(payments: readonly StoredPayment[], dishId: string): number {
  return sum(
    payments.map((payment) => {
      const consumption = payment.amount - payment.tipAmount;
      const left = consumption ? getKeptMoney(payment).consumption / consumption : 0;
      return (payment.dishes[dishId] ?? 0) * left;
    }),
  );
}
