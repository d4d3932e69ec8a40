import type { SettledMoney } from "../core/rules/availableMoney";
import { generateShortId } from "../core/rules/codes";
import type { BalanceAccount } from "../core/rules/financeMovements";
import { type DrawerPayout, describePaidBefore } from "../finance/drawer/payouts";
import type { FinanceRecord } from "../finance/records/financeRecord";
import { cashWallet } from "../finance/wallets/paymentWallets";
import type { SupplierPayableRecord, SupplierPaymentRecord } from "./payables";
import type { SupplierPurchaseRecord } from "./purchases";

/** The profile in whose name money leaves the store. */
export type SupplierPayer = Pick<SupplierPaymentRecord, "profileId" | "profileNameSnapshot">;

/** Where the money for goods comes from. */
export interface MoneySource {
  /** The account that it leaves. Cash, unless somebody has chosen another. */
  walletId?: string;
  /** The turn whose drawer it leaves. */
  shiftId?: string;
}

interface ExpenseContext extends MoneySource {
  now: string;
  restaurantMode: boolean;
  /** What a restaurant's drawer has paid for purchases before. `shiftId` can name one of them. */
  payouts?: readonly DrawerPayout[];
}

/**
 * Returns the account that pays for goods. A shop pays them from its capital, which comes back when they are sold. A
 * restaurant pays them from its profit, because not every dish tells what its ingredients cost. What the dishes do tell
 * is given back by `settlePurchases`.
 */
const getPurchaseBalance = (restaurantMode: boolean): BalanceAccount => (restaurantMode ? "profit" : "capital");

/** What can be spent on goods. A restaurant's purchases use up the capital first, except for the staff's tips. */
export const getPurchaseFunds = ({ profit, capital, tips }: SettledMoney, restaurantMode: boolean): number =>
  restaurantMode ? profit + capital - tips : capital;

/** Builds the expense of a purchase that is paid at once. */
export function buildPurchaseExpense(purchase: SupplierPurchaseRecord, payer: SupplierPayer, context: ExpenseContext) {
  const { id, storeId, supplierId, supplierNameSnapshot, total = 0 } = purchase;
  return {
    ...buildExpense(`Compra proveedor: ${supplierNameSnapshot}`, total, payer, context),
    storeId,
    category: "supplier_purchase",
    supplierId,
    supplierPurchaseId: id,
  } satisfies FinanceRecord;
}

/** Builds the expense of a payment for a purchase on credit. */
export function buildPaymentExpense(payment: SupplierPaymentRecord, context: ExpenseContext) {
  const { id, storeId, supplierId, supplierNameSnapshot, payableId, amount } = payment;
  return {
    ...buildExpense(`Pago proveedor: ${supplierNameSnapshot || "Proveedor"}`, amount, payment, context),
    storeId,
    category: "supplier_payable_payment",
    supplierId,
    supplierPayableId: payableId,
    supplierPaymentId: id,
  } satisfies FinanceRecord;
}

/**
 * Builds the common part of both expenses. The note and the profile's name are there for the history of the finances,
 * which shows them.
 */
function buildExpense(
  description: string,
  amount: number,
  { profileId, profileNameSnapshot }: SupplierPayer,
  { now, restaurantMode, walletId, shiftId, payouts = [] }: ExpenseContext,
) {
  const paidOut = payouts.find(({ id }) => id === shiftId);
  const isPaidBefore = paidOut !== undefined && paidOut.amount >= amount;
  return {
    id: generateShortId(),
    type: "expense",
    balanceType: getPurchaseBalance(restaurantMode),
    amount,
    ...(!isPaidBefore && { walletId: walletId || cashWallet.id }),
    ...(paidOut && describePaidBefore(paidOut, amount)),
    // What had left a restaurant's drawer by a movement of its own mustn't leave it twice.
    ...(shiftId && !paidOut && { shiftId }),
    description,
    note: description,
    profileId,
    profileNameSnapshot,
    profileName: profileNameSnapshot,
    date: now,
    createdAt: now,
    updatedAt: now,
  };
}

/** Builds the debt of a purchase on credit. It counts as paid when the goods cost nothing. */
export function openPayable(purchase: SupplierPurchaseRecord, now: string) {
  const { id, storeId, supplierId, supplierNameSnapshot, total = 0, dueDate } = purchase;
  const state = total > 0 ? { status: "open", paidAt: "" } : { status: "paid", paidAt: now };
  return {
    id: generateShortId(),
    storeId,
    supplierId,
    supplierNameSnapshot,
    purchaseId: id,
    amount: total,
    balance: total,
    ...state,
    dueDate,
    createdAt: now,
    updatedAt: now,
  } satisfies SupplierPayableRecord;
}
