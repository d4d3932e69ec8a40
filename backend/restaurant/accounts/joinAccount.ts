import { toAmount } from "../../../src/core/rules/recordAmounts";
import { toLowerText } from "../../../src/core/rules/text";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { notePayment } from "./accountPayments";
import { type CountedAccount, openAccount } from "./countAccount";
import { refreshAccount } from "./refreshAccount";

/** A new order counts in its guests' account. What they have paid ahead, online or by a transfer, arrives as a payment of it. */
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
  };
  return notePayment({ ...restaurant, profile: nobody }, account, paidAhead).account;
}

/** Guests pay at home: no profile of the restaurant took the money. */
const nobody = { id: "", name: "" };

function readAheadMethod(order: PlainRecord): string {
  const method = toLowerText(order.paymentMethod);
  return method.includes("transfer") ? "transfer" : "gateway";
}
