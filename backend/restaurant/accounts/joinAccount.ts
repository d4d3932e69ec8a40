import { toAmount } from "../../../src/core/rules/recordAmounts";
import { roundTo } from "../../../src/core/rules/rounding";
import { toLowerText } from "../../../src/core/rules/text";
import { cardWallet } from "../../../src/finance/wallets/paymentWallets";
import { noteGatewayFee } from "../../catalogCheckout/soldOrder";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { giveBack, notePayment } from "./accountPayments";
import { type CountedAccount, openAccount } from "./countAccount";
import { settlePoints } from "./loyaltyPoints";
import { refreshAccount } from "./refreshAccount";
import { nobody } from "./storedAccount";

/** Adds a new order to its guests' account. What they have paid in advance becomes a payment of the account. */
export function joinAccount(restaurant: Restaurant, order: PlainRecord & { id: string }): CountedAccount {
  const accountId = readText(order, "restaurantAccountId");
  const account = openAccount(restaurant, accountId);
  const amount = toAmount(order.total);
  const [check] = account.view.checks;
  if (order.paid !== true || !amount || !check) return refreshAccount(restaurant, accountId);
  const reference = readText(order, "paymentReference");
  const paidAhead = {
    checkId: check.id,
    checkLabel: check.label,
    breakdown: [{ method: readAheadMethod(order), amount, reference }],
    amount,
    tipAmount: 0,
    saleId: readText(order, "saleId"),
    at: readText(order, "createdAt"),
  };
  const { account: paid, payment } = notePayment({ ...restaurant, profile: nobody }, account, paidAhead);
  const sold = { ...order, saleId: payment.saleId };
  noteGatewayFee(restaurant.account, sold, cardWallet.id, restaurant.draft.now);
  return paid;
}

/**
 * Records that the gateway has returned what guests had paid in advance. They owe it again, and have earned no points
 * with it.
 */
export function returnPaidAhead(restaurant: Restaurant, accountId: string): CountedAccount {
  const reason = "La pasarela devolvió el dinero al cliente.";
  const staff = { ...restaurant, profile: nobody };
  const account = openAccount(restaurant, accountId);
  const payment = account.stored.payments.find(({ profileId }) => profileId === nobody.id);
  const amount = payment ? roundTo(payment.amount - payment.refundedAmount, 2) : 0;
  if (!payment || !amount) return account;
  const returned = giveBack(staff, account, { payment, amount, reason, type: "refund" });
  settlePoints(staff, returned);
  return returned;
}

function readAheadMethod(order: PlainRecord): string {
  const name = toLowerText(order.paymentMethod);
  const known = Object.entries({ efectivo: "cash", tarjeta: "card", transfer: "transfer" });
  return known.find(([word]) => name.includes(word))?.[1] ?? "gateway";
}
