import { withoutDust } from "../../core/rules/recordAmounts";
import type { CartLine } from "../../sales/records/cartLine";
import type { SplitPaymentRow } from "../../sales/records/mixedPayment";

/** The one line of a restaurant's check in the cart. Its dishes left the stock when they were ordered. */
interface SettlementLine extends CartLine {
  subtotal: number;
  restaurantOrderId: string;
  restaurantCheckId: string;
}

/** A restaurant's check that is paid at the till: the cart shows it, and the cloud alone books it. */
export interface RestaurantCheckSettlement {
  /**
   * An id for this transfer of the check to the till. The payment's key is made from it, so it stays the same however
   * often it is sent.
   */
  nonce: string;
  orderId: string;
  orderNumber: string;
  checkId: string;
  checkLabel: string;
  tableLabel: string;
  total: number;
  cart: [SettlementLine];
  paymentMethod: string;
  posBreakdown: SplitPaymentRow[];
  /** The cash that the cashier has already typed; empty without it. */
  cashReceived: string;
  /** What the cloud needs to know about the payment. */
  backendPayload: {
    checkId: string;
    breakdown: { method: string; amount: number; reference: string }[];
    tipAccepted: boolean;
    tipAmount: number;
    settleViaPos: true;
  };
}

/** What is due in cash, and what the guest gets back of the cash that was typed. */
export function readCheckCash({
  posBreakdown,
  cashReceived,
}: Pick<RestaurantCheckSettlement, "posBreakdown" | "cashReceived">) {
  const cashDue = Number(posBreakdown.find(({ method }) => method === "Efectivo")?.baseAmount) || 0;
  const change = cashReceived && cashDue > 0 ? withoutDust(Number(cashReceived) - cashDue) : 0;
  return { cashDue, change };
}
