import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { CheckPayment } from "./checkSettlement";
import type { SplitTarget } from "./divideAccount";
import type { AccountCheck, SplitStrategy } from "./restaurantAccount";

/** How an account is to be divided, and what is taken off it or added. */
export interface AccountDistribution {
  strategy: SplitStrategy;
  targets: readonly SplitTarget[];
  lineAssignments: readonly { lineId: string; checkId: string }[];
  discountAmount: number;
  chargeAmount: number;
  reason: string;
}

export interface PaymentReversal {
  paymentId: string;
  amount: number;
  reversalType: "refund" | "void";
  reason: string;
  /** True if only the tip is given back. The guest owes nothing again. */
  isTip?: true;
  /** True if the guest got cash for what they had paid otherwise. Their card isn't refunded. */
  inCash?: true;
}

/** What a check still owes, and won't be charged. */
export interface CheckWaiver {
  checkId: string;
  amount: number;
  reason: string;
}

/** A guest's points, as the cloud keeps them. */
export interface LoyaltyAccount {
  customerId: string;
  availablePoints: number;
}

/** `false` is a change that failed, and whoever pressed has read why. */
export type AccountChange = Promise<boolean>;
type LoyaltyChange = Promise<false | { loyaltyAccount?: LoyaltyAccount }>;

/** What the account's panel can ask for. The board passes the functions on under the same names. */
export interface AccountActions {
  onAccountConfigure(order: RestaurantOrder, distribution: AccountDistribution): AccountChange;
  onAccountPay(order: RestaurantOrder, payment: CheckPayment): AccountChange;
  onAccountReverse(order: RestaurantOrder, reversal: PaymentReversal): AccountChange;
  onAccountWaive(order: RestaurantOrder, waiver: CheckWaiver): AccountChange;
  onAccountCancelWaiver(order: RestaurantOrder, checkId: string): AccountChange;
  onLoyaltyGetAccount(customerId: string): Promise<false | { account?: LoyaltyAccount }>;
  onLoyaltyLink(
    order: RestaurantOrder,
    check: AccountCheck,
    link: { customerId: string; consentAccepted: boolean },
  ): LoyaltyChange;
  onLoyaltyRedeem(order: RestaurantOrder, check: AccountCheck, points: number): LoyaltyChange;
  onLoyaltyCancelRedemption(order: RestaurantOrder, check: AccountCheck): LoyaltyChange;
}
