import { wasEnteredBy } from "../../../src/core/rules/closedBooks";
import { MIXED_PAYMENT_METHOD } from "../../../src/core/rules/methodNames";
import { isVoid } from "../../../src/core/rules/orderState";
import { roundTo, sum } from "../../../src/core/rules/rounding";
import { firstText } from "../../../src/core/rules/text";
import { listPaymentWallets } from "../../../src/finance/wallets/configuredWallets";
import {
  cardWallet,
  cashWallet,
  toPaymentWalletSnapshot,
  transferWallet,
} from "../../../src/finance/wallets/paymentWallets";
import { routePaymentTo } from "../../../src/pos/payment/paymentRouting";
import type { PaymentPart } from "../../../src/restaurant/account/restaurantAccount";
import { listKeptParts } from "../../../src/restaurant/account/returnedMoney";
import { noteCashChange } from "../../../src/sales/records/cashChanges";
import type { PaymentWallet } from "../../../src/sales/records/paymentWallet";
import type { PlainRecord } from "../../firestore/values";
import { readNumber, readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { findWorkingDay } from "../shifts/storedShift";
import { type CountedAccount, getAccountDecimals } from "./countAccount";
import { type Cashier, countSoldQuantity, getKeptMoney, type StoredPayment } from "./storedAccount";

/**
 * A restaurant's income: **each payment is a sale**, also one that pays only a part. The sale counts for the day, the
 * shift and the account in which the money was taken. So nothing that guests have paid waits for the rest, and the
 * finances count it once, since the orders themselves earn nothing. A sale holds the dishes that it paid for, with
 * their cost, and the tip separately.
 */

/** The part of a dish that several payments together can leave open, each rounded to six decimals. */
const ROUNDING_REST = 0.00001;

/**
 * Calculates how much of each dish a payment is for. The last payment takes whatever is left, so that all of them
 * together cover what was ordered.
 */
export function findPaidDishes(account: CountedAccount, checkId: string, consumption: number): Record<string, number> {
  const { shares, dishes, view, stored } = account;
  const place = shares.findIndex(({ id }) => id === checkId);
  const balance = view.checks[place]?.balanceDue ?? 0;
  // Nobody pays for dishes that won't be charged.
  const isLast = consumption >= (view.balanceDue ?? 0) && view.waivedAmount === 0;
  const ofCheck = stored.payments.filter((payment) => payment.checkId === checkId);
  const part = balance ? Math.min(1, consumption / balance) : 0;
  const paid = dishes.map(({ id, quantity }, dish): [string, number] => {
    const open = quantity - countSoldQuantity(stored.payments, id);
    const own = quantity * (shares[place]?.shares[dish] ?? 0) - countSoldQuantity(ofCheck, id);
    return [id, roundTo(Math.max(0, isLast ? open : Math.min(open, own * part)), 6)];
  });
  // What rounding leaves of a dish that others have shared is nothing that somebody has bought.
  return Object.fromEntries(paid.filter(([, quantity]) => quantity > ROUNDING_REST));
}

/**
 * Spreads the dishes over the payments again, when all is paid and the dishes have changed since. Returns undefined if
 * every dish is paid for once, which is nearly always so. What won't be charged stays unpaid.
 */
export function spreadPaidDishes({ dishes, stored, view }: CountedAccount): StoredPayment[] | undefined {
  const { payments } = stored;
  const ordered = new Map(dishes.map(({ id, quantity }) => [id, quantity]));
  const ids = new Set([...ordered.keys(), ...payments.flatMap((payment) => Object.keys(payment.dishes))]);
  const { waivedAmount } = view;
  const isOnce = (id: string) => {
    const unpaid = (ordered.get(id) ?? 0) - countSoldQuantity(payments, id);
    return Math.abs(unpaid) < 0.001 || (unpaid > 0 && waivedAmount > 0);
  };
  const paid = sum(payments.map((payment) => getKeptMoney(payment).consumption));
  if (view.balanceDue !== 0 || !paid || [...ids].every(isOnce)) return undefined;
  return payments.map((payment) => {
    const part = (payment.amount - payment.tipAmount) / (paid + waivedAmount);
    return { ...payment, dishes: Object.fromEntries([...ordered].map(([id, all]) => [id, roundTo(all * part, 6)])) };
  });
}

const SALE_METHODS: Record<string, string> = {
  cash: cashWallet.method,
  card: cardWallet.method,
  // What guests pay online arrives in the same account as card payments.
  gateway: cardWallet.method,
  transfer: transferWallet.method,
};

export const accountPaymentMethods = Object.keys(SALE_METHODS);

/** Finds the account for a transfer, as the store has set it up. */
export function findTransferAccount({ account, place }: Restaurant, walletId: string): PaymentWallet | undefined {
  if (!walletId) return undefined;
  const configured = { storeId: place.storeId, type: "payment_wallet", movementType: "wallet_config" };
  const records = account.find("finances", configured).map(([id, record]) => ({ ...record, id }));
  const wallet = listPaymentWallets(records).find(({ id }) => id === walletId);
  return wallet && toPaymentWalletSnapshot(wallet);
}

const listWallets = ({ transferAccount }: StoredPayment): PaymentWallet[] => [
  transferAccount ?? transferWallet,
  cashWallet,
  cardWallet,
];

/** Returns the account in which the money of a payment's part lies. */
export const findWallet = (payment: StoredPayment, { method }: PaymentPart): PaymentWallet =>
  listWallets(payment).find((wallet) => wallet.method === SALE_METHODS[method]) ?? transferWallet;

function describeMethods(payment: StoredPayment): PlainRecord {
  const parts = listKeptParts(payment);
  const wallets = listWallets(payment);
  const methods = [...new Set(parts.map(({ method }) => SALE_METHODS[method] ?? transferWallet.method))];
  const paymentBreakdown = methods.map((method) => ({
    method,
    amount: roundTo(sum(parts.filter((part) => SALE_METHODS[part.method] === method).map(({ amount }) => amount)), 2),
  }));
  // A sale with several payment methods belongs to the account of its transfer.
  const wallet = wallets.find(({ method }) => methods.includes(method)) ?? cashWallet;
  return {
    paymentMethod: methods.length > 1 ? MIXED_PAYMENT_METHOD : wallet.method,
    paymentBreakdown: methods.length > 1 ? paymentBreakdown : [],
    ...routePaymentTo(wallet),
  };
}

/**
 * Returns the id of the turn that a cashier has open. One that was forgotten when the store stopped working with turns takes
 * no more money: it would all be missing once the store works with them again.
 */
export function findOwnTurn({ account, place, store, profile }: Cashier): string | undefined {
  if (store.cashierMode !== true) return undefined;
  const [turn] = account.find("shifts", { storeId: place.storeId, profileId: profile.id, status: "open" });
  return turn?.[0];
}

/** Adds the sale of a payment. It moves no stock, since the dishes left the stock when they were ordered. */
export function addPaymentSale(staff: Cashier, account: CountedAccount, payment: StoredPayment): void {
  const { place, draft, profile } = staff;
  const { now } = draft;
  const order: PlainRecord = account.orders[0] ?? {};
  const businessDate = findWorkingDay(staff);
  staff.account.set("sales", payment.saleId, {
    id: payment.saleId,
    storeId: place.storeId,
    // The checks of a table share its order number. Their own ids show that their sales aren't copies of each other.
    clientMutationId: payment.saleId,
    orderNumber: readText(order, "orderNumber"),
    orderId: readText(order, "id"),
    source: "restaurant_account",
    restaurantMode: true,
    restaurantSource: readText(order, "restaurantSource"),
    restaurantAccountId: account.id,
    restaurantCheckId: payment.checkId,
    tableLabel: readText(order, "tableLabel"),
    tableNumber: readText(order, "tableNumber"),
    date: payment.at,
    createdAt: payment.at,
    updatedAt: now,
    ...(businessDate && { businessDate }),
    ...describeGuest(staff, account, payment.checkId),
    ...describeSold(staff, account, payment),
    discountPercent: 0,
    extraProfitAmount: 0,
    cardSurchargePercent: 0,
    cardSurchargeAmount: 0,
    shiftId: findOwnTurn(staff) ?? "general",
    profileId: profile.id,
    profileNameSnapshot: profile.name,
    sellerId: profile.id,
    sellerName: profile.name,
    fiscal: { status: getFiscalStatus(account) },
  });
}

function describeGuest({ account: documents }: Restaurant, { view, orders }: CountedAccount, checkId: string) {
  const order: PlainRecord = orders[0] ?? {};
  const check = view.checks.find(({ id }) => id === checkId);
  const customerId = check?.customerId ?? "";
  const customer = customerId ? documents.get("customers", customerId) : undefined;
  return {
    customerId: customerId || "anonymous",
    customerName: firstText(customer?.name, check?.guestName, order.customerName, order.tableLabel) || "Cliente Final",
    customerSnapshot: customer ? { ...customer, id: customerId } : null,
  };
}

/** Names a guest on the sales of their check who said only after paying who they are, so that their visit is in their history. */
export function nameGuestOnSales(restaurant: Restaurant, account: CountedAccount, checkId: string): void {
  const guest = describeGuest(restaurant, account, checkId);
  for (const { saleId } of account.stored.payments.filter((payment) => payment.checkId === checkId)) {
    if (!restaurant.account.get("sales", saleId)) continue;
    restaurant.account.update("sales", saleId, { ...guest, updatedAt: restaurant.draft.now });
  }
}

/**
 * Updates a payment's sale after money was given back, or when the money is for other dishes now. A sale without any
 * money left is void. Does nothing if the sale was deleted with its closed year.
 */
export function changePaymentSale(restaurant: Restaurant, account: CountedAccount, payment: StoredPayment): void {
  const { saleId, amount, refundedAmount, reversals } = payment;
  const sale = restaurant.account.get("sales", saleId);
  if (!sale) return;
  const { now } = restaurant.draft;
  const returned = { returnedAmount: refundedAmount, updatedAt: now };
  // A sale has less cash only since money was given back the last time. A payment that never took place is missing from
  // no other turn than its own, also if that was counted before.
  const last = reversals.at(-1);
  const turnId = last?.type === "void" ? readText(sale, "shiftId") : last?.turnId;
  if (refundedAmount >= amount) {
    const canceledAt = isVoid(sale) ? sale.canceledAt : now;
    const giver = turnId && { canceledShiftId: turnId };
    restaurant.account.update("sales", saleId, { ...returned, status: "canceled", canceledAt, ...giver });
    return;
  }
  const sold = describeSold(restaurant, account, payment);
  restaurant.account.update("sales", saleId, { ...returned, ...sold, ...noteCashChange(sale, sold, now, turnId) });
}

/** Whether a payment's sale was deleted with its closed year: the finances no longer learn of what is given back. */
export const isOfClosedYear = ({ account, store }: Restaurant, { saleId, at }: StoredPayment): boolean =>
  !account.get("sales", saleId) && wasEnteredBy({ createdAt: at }, store.financesClosedAt);

/** Describes what the remaining money of a payment was for, and how it was paid. */
function describeSold(restaurant: Restaurant, { dishes }: CountedAccount, payment: StoredPayment): PlainRecord {
  const sold = dishes.map((dish) => ({ ...dish, quantity: roundTo(countSoldQuantity([payment], dish.id), 6) }));
  const items = sold.flatMap(({ item, quantity }) => (item && quantity ? [describeItem(item, quantity)] : []));
  const shippingAmount = roundTo(
    sum(sold.map(({ isShipping, amount, quantity }) => (isShipping ? amount * quantity : 0))),
    2,
  );
  const { consumption, tip } = getKeptMoney(payment);
  const listed = sum(items.map((item) => readNumber(item, "price") * readNumber(item, "quantity")));
  // The account's discounts and charges appear as the difference between the payment and the dishes' prices. When
  // guests share a dish, one of them can pay up to a peso more or less than the others: that is neither a discount nor
  // a charge.
  const decimals = getAccountDecimals(restaurant);
  const exact = roundTo(consumption - listed - shippingAmount, 2);
  const difference = Math.abs(exact) < 10 ** -decimals ? 0 : roundTo(exact, decimals);
  const subtotal = roundTo(consumption - shippingAmount - difference, 2);
  return {
    items,
    shipping: { enabled: shippingAmount > 0, amount: shippingAmount, city: "" },
    subtotal,
    discountAmount: Math.max(0, -difference),
    serviceChargeAmount: Math.max(0, difference),
    tipAmount: tip,
    total: roundTo(consumption + tip, 2),
    ...describeMethods(payment),
  };
}

/** Describes a part of a dish. A third of a bottle counts with a third of its price and its cost. */
function describeItem(item: PlainRecord, quantity: number): PlainRecord {
  const { kitchen: _, ...line } = item;
  return { ...line, quantity, subtotal: roundTo(readNumber(item, "price") * quantity, 2) };
}

export function getFiscalStatus({ view }: Pick<CountedAccount, "view">): string {
  const { documentMode, ready } = view.fiscal;
  if (documentMode === "disabled") return "not_issued";
  return ready ? "pending_provider" : "configuration_required";
}
