import { isDeepStrictEqual } from "node:util";
import { roundTo } from "../../../src/core/rules/rounding";
import { hasActivePayments } from "../../../src/restaurant/account/restaurantAccount";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { changePaymentSale, spreadPaidDishes } from "./accountSales";
import { type AccountOrder, type CountedAccount, openAccount } from "./countAccount";
import { returnUnusedPoints } from "./loyaltyPoints";
import { keepStoredAccount, nobody, type StoredAccount } from "./storedAccount";

/**
 * Writes the present debt on the account's open orders. It is the same for all of them, since their guests pay them
 * together. Whoever changes an order, its dishes or its payments calls this afterwards.
 */
export function refreshAccount(restaurant: Restaurant, accountId: string): CountedAccount {
  // Whoever is at work has given the points back. Nobody is when a guest changes their order.
  const opened = returnUnusedPoints({ profile: nobody, ...restaurant }, openAccount(restaurant, accountId));
  const counted = correctSales(restaurant, notePaidChecks(restaurant, opened));
  const { view, orders } = counted;
  for (const order of orders) {
    // A closed order was paid, whatever the table has ordered since.
    const isPaidNow = order.restaurantStatus !== "canceled" && view.balanceDue === 0;
    const owes = order.restaurantOpen === true || isPaidNow;
    const fields = { account: view, ...(owes && describeMoney(counted, order)) };
    const isKnown = Object.entries(fields).every(([name, value]) => isDeepStrictEqual(order[name], value));
    if (isKnown) continue;
    restaurant.account.update("orders", order.id, { ...fields, updatedAt: restaurant.draft.now });
    Object.assign(order, fields);
  }
  return counted;
}

function describeMoney({ view, stored }: CountedAccount, order: AccountOrder): PlainRecord {
  const paid = view.balanceDue === 0;
  const isBegun = view.paidAmount > view.refundedAmount;
  const known = readText(order, "paymentStatus");
  const unpaid = ["paid", "partial"].includes(known) ? "pending" : known;
  return {
    balanceDue: view.balanceDue,
    paid,
    paymentStatus: paid ? "paid" : isBegun ? "partial" : unpaid,
    saleId: stored.payments.at(-1)?.saleId ?? readText(order, "saleId"),
  };
}

/** Saves a change in how the account is paid, and counts the account again. */
export function changeAccount(restaurant: Restaurant, accountId: string, stored: StoredAccount): CountedAccount {
  keepStoredAccount(restaurant, accountId, stored);
  return refreshAccount(restaurant, accountId);
}

/**
 * Corrects the sales when a dish was removed after somebody had paid for it. Their money then counts for the remaining
 * dishes, and the sales have the cost of those.
 */
function correctSales(restaurant: Restaurant, account: CountedAccount): CountedAccount {
  const payments = spreadPaidDishes(account);
  if (!payments) return account;
  const stored = { ...account.stored, payments };
  keepStoredAccount(restaurant, account.id, stored);
  const corrected = { ...account, stored };
  for (const payment of payments) changePaymentSale(restaurant, corrected, payment);
  return corrected;
}

/**
 * Notes what the paid checks have asked for, so that nobody who has paid owes something again when others order. What was
 * waived of a dish that is taken off the account is forgotten, so that it pays for no other one.
 */
function notePaidChecks(restaurant: Restaurant, account: CountedAccount): CountedAccount {
  const { stored, view } = account;
  const paid = view.checks
    .filter(({ balanceDue }) => balanceDue === 0)
    .filter((check) => hasActivePayments(check) || check.loyaltyRedemptionPoints > 0 || check.waivedAmount > 0)
    .map(({ id, subtotal, discountAmount, chargeAmount, paidAmount, refundedAmount, tipAmount }) => {
      const paidNow = roundTo(paidAmount - refundedAmount - tipAmount, 2);
      return [id, { subtotal, discountAmount, chargeAmount, paid: paidNow }];
    });
  const paidShares = { ...stored.paidShares, ...Object.fromEntries(paid) };
  const waived = Object.fromEntries(
    view.checks.filter(({ waivedAmount }) => waivedAmount > 0).map(({ id, waivedAmount }) => [id, waivedAmount]),
  );
  const known = { paidShares: stored.paidShares ?? {}, waived: stored.waived ?? {} };
  if (isDeepStrictEqual({ paidShares, waived }, known)) return account;
  keepStoredAccount(restaurant, account.id, { ...stored, paidShares, waived });
  return openAccount(restaurant, account.id);
}
