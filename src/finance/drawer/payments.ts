import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toAmount, toNumber } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { type CashChange, getCash, getFirstCash, listCashChanges } from "../../sales/records/cashChanges";
import type { FinanceRecord } from "../records/financeRecord";
import { buildFinanceWalletMovement } from "../wallets/financeMovements";
import { cashWallet } from "../wallets/paymentWallets";
import { getAdvanceWalletId, listWorkPayments } from "../wallets/saleWallets";

/** Money that somebody paid for a sale, for work that is made to order or on store credit. Below 0, it went back. */
export interface Payment {
  amount: number;
  /** The money of the shop itself, which pays a supplier or gets change from the bank. Below 0, it left. */
  isOfShop?: boolean;
  isCash: boolean;
  /** The turn that took it. */
  shiftId: string;
  /** When an earlier payment was changed or given back, and by whom. `shiftId` is then the turn that had taken that one. */
  change?: Omit<CashChange, "amount"> & {
    /** Whoever called off work or credit. They give the money back, if they have a drawer open. */
    giverId?: string;
    /** When that payment was written down, if somebody has deleted it since. */
    notedAt?: string;
  };
}

export function listSalePayments(sale: Fields): Payment[] {
  const shiftId = toText(sale.shiftId);
  const changes = listCashChanges(sale).map(({ amount, ...change }) => ({ amount, isCash: true, shiftId, change }));
  const other = isVoid(sale) ? 0 : toNumber(sale.total) - getCash(sale);
  const first = { amount: getFirstCash(sale), isCash: true, shiftId };
  return [first, ...changes, { amount: other, isCash: false, shiftId }];
}

/** What was paid in advance for work that is made to order. Other orders are paid by their sale. */
export const listAdvances = rememberPerRecord((order: Fields): Payment[] =>
  listWorkPayments(order).flatMap((payment) => takeAndReturn(payment, isVoid(order) && order)),
);

/** What was paid on store credit, and taken back of it. */
export function listCreditPayments(layaway: Fields): Payment[] {
  const [payments = [], returned = []] = [layaway.payments, layaway.returnedPayments].map((list) =>
    asArray(list)
      .map(toFields)
      .map((payment): Fields => ({ ...payment, walletId: getAdvanceWalletId(payment) })),
  );
  return [
    ...payments.flatMap((payment) => takeAndReturn(payment, isVoid(layaway) && layaway)),
    ...returned.flatMap((payment) => takeAndReturn(payment, { canceledAt: payment.returnedAt, notedAt: payment.date })),
  ];
}

/** What a movement of the finances put into a drawer, or took out of it. Nothing where none was named, or it was no cash. */
export function listShopPayments(finance: FinanceRecord): Payment[] {
  const movement = finance.shiftId ? buildFinanceWalletMovement(finance) : null;
  if (movement?.walletId !== cashWallet.id) return [];
  const amount = movement.direction === "credit" ? movement.amount : -movement.amount;
  return [{ amount, isOfShop: true, isCash: true, shiftId: toText(finance.shiftId) }];
}

function takeAndReturn({ amount: paid, walletId, ...payment }: Fields, returned: Fields | false): Payment[] {
  const [amount, shiftId] = [toAmount(paid), toText(payment.shiftId)];
  const taken = { amount, isCash: walletId === cashWallet.id, shiftId };
  if (!returned) return [taken];
  // It goes back the way it came, and through no drawer.
  if (!taken.isCash) return [];
  const { canceledAt, canceledByProfileId, canceledShiftId, notedAt } = returned;
  const giver = { shiftId: toText(canceledShiftId), giverId: toText(canceledByProfileId), notedAt: toText(notedAt) };
  const change = { changedAt: toText(canceledAt), ...giver };
  return [taken, { ...taken, amount: -amount, change }];
}
