import { toFields } from "../../../src/core/rules/cloudValues";
import { roundTo, sum } from "../../../src/core/rules/rounding";
import { readStoreCurrency } from "../../../src/core/rules/storeCurrency";
import { firstText } from "../../../src/core/rules/text";
import {
  type CheckShare,
  countBalances,
  divideAccount,
  type OrderedDish,
  readProportion,
} from "../../../src/restaurant/account/divideAccount";
import type {
  AccountCheck,
  AccountFiscal,
  AccountPayment,
  RestaurantAccount,
} from "../../../src/restaurant/account/restaurantAccount";
import { isFiscalReady, readFiscalSettings } from "../../../src/restaurant/settings/fiscalSettings";
import type { PlainRecord } from "../../firestore/values";
import { readNumber, readRecords, readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { getKeptMoney, readStoredAccount, type StoredAccount } from "./storedAccount";

export type AccountOrder = PlainRecord & { id: string };

/** A dish with the line of its order. The line is missing for what an order costs besides its lines. */
interface AccountDish extends OrderedDish {
  item?: PlainRecord;
  isShipping?: true;
}

/** An account with all that its guests have ordered by now. */
export interface CountedAccount {
  id: string;
  stored: StoredAccount;
  /** The account's orders, oldest first. */
  orders: AccountOrder[];
  dishes: AccountDish[];
  shares: CheckShare[];
  /** The account as devices read it. */
  view: RestaurantAccount;
}

/** Returns the number of decimals in the account's amounts. A store without cents has none. */
export function getAccountDecimals({ store, place }: Restaurant): number {
  const { decimalsEnabled, decimalPlaces } = readStoreCurrency({ ...store, id: place.storeId });
  return decimalsEnabled ? Math.min(2, decimalPlaces) : 0;
}

export function openAccount(restaurant: Restaurant, accountId: string): CountedAccount {
  const { account, place } = restaurant;
  const found = account.find("orders", { storeId: place.storeId, restaurantAccountId: accountId });
  const orders = found
    .map(([id, order]): AccountOrder => ({ ...order, id }))
    .sort((one, other) => (readText(one, "createdAt") < readText(other, "createdAt") ? -1 : 1));
  return countAccount(restaurant, accountId, { orders, stored: readStoredAccount(restaurant, accountId) });
}

/** Opens the account on which an order is. */
export const openOrderAccount = (restaurant: Restaurant, order: AccountOrder): CountedAccount =>
  openAccount(restaurant, readText(order, "restaurantAccountId") || order.id);

function countAccount(
  restaurant: Restaurant,
  id: string,
  { orders, stored }: Pick<CountedAccount, "orders" | "stored">,
): CountedAccount {
  const decimals = getAccountDecimals(restaurant);
  const dishes = orders.filter(({ restaurantStatus }) => restaurantStatus !== "canceled").flatMap(listDishes);
  const divided = divideAccount(dishes, stored.division, decimals, stored.paidShares);
  const shares = [...divided, ...listLostChecks(divided, stored, dishes)];

  const checks = shares.map((share) => {
    const payments = stored.payments.filter(({ checkId }) => checkId === share.id);
    const points = stored.points[share.id];
    const consumption = Math.max(0, share.subtotal - share.discountAmount + share.chargeAmount);
    const loyaltyDiscountAmount = Math.min(points?.discountAmount ?? 0, consumption);
    const paid = sum(payments.map((payment) => getKeptMoney(payment).consumption));
    const known = stored.paidShares?.[share.id];
    const isPaid = known && share.subtotal <= known.subtotal && paid >= known.paid;
    const due = roundTo(consumption - loyaltyDiscountAmount, decimals);
    // A guest who has left without paying doesn't make others pay less, and nobody is to get back what they didn't pay.
    const waivedAmount = Math.min(stored.waived?.[share.id] ?? 0, Math.max(0, roundTo(due - paid, decimals)));
    return {
      due: roundTo(due - waivedAmount, decimals),
      paid,
      ...(known && { state: isPaid ? ("paid" as const) : ("reopened" as const) }),
      check: {
        id: share.id,
        label: share.label,
        guestName: share.guestName,
        proportion:
          stored.division.targets.find(({ id: targetId }) => targetId === share.id)?.proportion ??
          readProportion(share, 0),
        subtotal: share.subtotal,
        discountAmount: share.discountAmount,
        chargeAmount: share.chargeAmount,
        ...sumPayments(payments),
        balanceDue: 0,
        customerId: points?.customerId ?? "",
        loyaltyConsentVersion: points?.consentVersion ?? "",
        loyaltyRedemptionPoints: points?.redeemed ?? 0,
        loyaltyDiscountAmount,
        waivedAmount,
        waiverNote: waivedAmount > 0 ? describeWaiver(restaurant, stored, share.id) : "",
      } satisfies AccountCheck,
    };
  });
  const { balances, overpaid } = countBalances(checks, decimals);
  const total = (read: (check: AccountCheck) => number) => roundTo(sum(checks.map(({ check }) => read(check))), 2);
  const view: RestaurantAccount = {
    id,
    strategy: stored.division.strategy,
    originalTotal: total(({ subtotal }) => subtotal),
    discountAmount: total(({ discountAmount }) => discountAmount),
    chargeAmount: total(({ chargeAmount }) => chargeAmount),
    loyaltyDiscountAmount: total((check) => check.loyaltyDiscountAmount),
    waivedAmount: total(({ waivedAmount }) => waivedAmount),
    ...sumPayments(stored.payments),
    balanceDue: roundTo(sum(balances), decimals),
    overpaidAmount: overpaid,
    checks: checks.map(({ check }, place) => ({ ...check, balanceDue: balances[place] ?? 0 })),
    payments: stored.payments.map(describePayment),
    lines: dishes.map(({ id: dishId, name, quantity }, place) => ({
      id: dishId,
      name,
      quantity,
      checkId: shares.find(({ shares: parts }) => parts[place] === 1)?.id ?? "",
    })),
    fiscal: readFiscal(restaurant),
  };
  return { id, stored, orders, dishes, shares, view };
}

/**
 * Lists checks that no longer exist although something was paid there: that of a seat that nobody uses any more, or of
 * a remainder that was taken off the account. What was paid must not be lost.
 */
function listLostChecks(
  checks: readonly CheckShare[],
  stored: StoredAccount,
  dishes: readonly unknown[],
): CheckShare[] {
  const paid = stored.payments
    .filter(({ amount, refundedAmount }) => amount > refundedAmount)
    .map(({ checkId, checkLabel }) => [checkId, checkLabel] as const);
  const redeemed = Object.entries(stored.points)
    .filter(([, points]) => points.redeemed > 0)
    .map(([id, points]) => [id, points.label] as const);
  return [...new Map([...paid, ...redeemed])]
    .filter(([lostId]) => !checks.some(({ id }) => id === lostId))
    .map(([id, label]) => ({
      id,
      label,
      guestName: "",
      shares: dishes.map(() => 0),
      subtotal: 0,
      discountAmount: 0,
      chargeAmount: 0,
    }));
}

function describeWaiver({ account }: Restaurant, { adjustments }: StoredAccount, checkId: string): string {
  const waiver = adjustments.findLast((adjustment) => adjustment.checkId === checkId && adjustment.reason);
  const profile = waiver?.profileId ? account.get("profiles", waiver.profileId) : undefined;
  return [waiver?.reason, firstText(profile?.name)].filter(Boolean).join(" · ");
}

function sumPayments(payments: StoredAccount["payments"]) {
  const total = (read: (payment: StoredAccount["payments"][number]) => number) => roundTo(sum(payments.map(read)), 2);
  return {
    tipAmount: total((payment) => getKeptMoney(payment).tip),
    paidAmount: total(({ amount }) => amount),
    refundedAmount: total(({ refundedAmount }) => refundedAmount),
  };
}

function describePayment(payment: StoredAccount["payments"][number]): AccountPayment {
  const { id, checkId, amount, refundedAmount, breakdown, reversals } = payment;
  const undone = reversals.at(-1)?.type === "void" ? "voided" : "refunded";
  const status = !refundedAmount ? "captured" : refundedAmount < amount ? "partially_refunded" : undone;
  return { id, checkId, amount, refundedAmount, tipAmount: getKeptMoney(payment).tip, status, breakdown };
}

/** Lists what was ordered, and what changes the order's price: its delivery, or a price that somebody agreed on. */
function listDishes(order: AccountOrder): AccountDish[] {
  const items = readRecords(order, "items").map((item, position): AccountDish => {
    const kitchen = toFields(item.kitchen);
    return {
      id: `${order.id}/${readText(item, "lineId") || `line-${position + 1}`}`,
      name: firstText(item.name, item.productName),
      quantity: readNumber(item, "quantity"),
      amount: readNumber(item, "subtotal") || readNumber(item, "price") * readNumber(item, "quantity"),
      guestName: readText(item, "guestName"),
      seatLabel: firstText(kitchen.seatLabel, item.guestName),
      isForAll: item.sharedItem === true,
      item,
    };
  });
  const shipping = toFields(order.shipping);
  const shippingAmount = shipping.enabled ? readNumber(shipping, "amount") : 0;
  const listed = sum(items.map(({ amount }) => amount)) + shippingAmount;
  const agreed = roundTo(firstText(order.total) ? readNumber(order, "total") - listed : 0, 2);
  const add = (id: string, name: string, amount: number) =>
    amount ? [{ id: `${order.id}/${id}`, name, quantity: 1, amount, guestName: "", seatLabel: "" }] : [];
  return [
    ...items,
    ...add("shipping", "Domicilio", shippingAmount).map((dish) => ({ ...dish, isShipping: true as const })),
    ...add("agreed", agreed < 0 ? "Descuento del pedido" : "Otros cargos del pedido", agreed),
  ];
}

function readFiscal({ settings }: Restaurant): AccountFiscal {
  const fiscal = readFiscalSettings(settings.fiscal);
  const { suggestedTipPercent, documentMode } = fiscal;
  return { suggestedTipPercent, documentMode, ready: isFiscalReady(fiscal) };
}

/** Describes the account for the device that has asked, with the present state of all its orders. */
export function describeAccount({ view, orders }: CountedAccount, request: PlainRecord): PlainRecord {
  const orderId = readText(request, "orderId");
  const own = orders.find(({ id }) => id === orderId);
  return {
    orderId,
    account: { ...view },
    balanceDue: view.balanceDue,
    paid: view.balanceDue === 0,
    restaurantStatus: own?.restaurantStatus,
    orders: orders.map(({ id, restaurantStatus, paymentStatus }) => ({ orderId: id, restaurantStatus, paymentStatus })),
  };
}
