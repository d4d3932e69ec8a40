import { roundTo, sum } from "../../../src/core/rules/rounding";
import { toText } from "../../../src/core/rules/text";
import type { PaymentPart } from "../../../src/restaurant/account/restaurantAccount";
import { listReturnedParts } from "../../../src/restaurant/account/returnedMoney";
import { refuse, ServiceError } from "../../errors";
import type { PlainRecord } from "../../firestore/values";
import { readNumber, readRecords, readText } from "../../plainData";
import { bookMovement, noteMovement } from "../shifts/cashMovements";
import { countPayment, findOpenShift } from "../shifts/storedShift";
import {
  accountPaymentMethods,
  addPaymentSale,
  changePaymentSale,
  findOwnTurn,
  findPaidDishes,
  findTransferAccount,
  findWallet,
  isOfClosedYear,
} from "./accountSales";
import { type CountedAccount, getAccountDecimals } from "./countAccount";
import { changeAccount } from "./refreshAccount";
import { type Cashier, getKeptMoney, type StoredPayment } from "./storedAccount";

const LOST_CHECK = "La cuenta seleccionada ya no existe. Actualiza pedidos.";

export function findCheck({ view }: CountedAccount, checkId: string) {
  const check = view.checks.find(({ id }) => id === checkId);
  if (!check) throw refuse(LOST_CHECK);
  return { ...check, balanceDue: check.balanceDue ?? 0 };
}

function readBreakdown(request: PlainRecord, decimals: number): PaymentPart[] {
  const parts = readRecords(request, "breakdown").map((part) => ({
    method: readText(part, "method"),
    amount: roundTo(readNumber(part, "amount"), decimals),
    reference: toText(part.reference).trim().slice(0, 100),
  }));
  const isSound = parts.every(({ method, amount }) => accountPaymentMethods.includes(method) && amount > 0);
  if (parts.length === 0 || !isSound) throw new ServiceError("INVALID_ARGUMENT", "Revisa los medios de pago.");
  return parts;
}

/**
 * Takes money for a check. Refuses if the check owes less by now, since another till may have taken the money. The
 * accepted tip is paid first, so that whatever is still open is consumption.
 */
export function takePayment(staff: Cashier, account: CountedAccount, request: PlainRecord) {
  const decimals = getAccountDecimals(staff);
  const check = findCheck(account, readText(request, "checkId"));
  const breakdown = readBreakdown(request, decimals);
  const amount = roundTo(sum(breakdown.map((part) => part.amount)), decimals);
  const acceptedTip =
    request.tipAccepted === true ? roundTo(Math.max(0, readNumber(request, "tipAmount")), decimals) : 0;
  if (check.balanceDue <= 0) throw refuse("Esta cuenta ya está pagada. Actualiza pedidos.");
  const dueNow = roundTo(check.balanceDue + acceptedTip, decimals);
  if (amount > dueNow)
    throw refuse("El pago supera lo que esta cuenta debe ahora. Actualiza pedidos y revisa el saldo.");
  if (request.settleViaPos === true && amount !== dueNow) {
    throw refuse("El saldo de esta cuenta cambió. Actualiza pedidos y vuelve a liquidarla.");
  }
  const tipAmount = Math.min(acceptedTip, amount);
  return notePayment(staff, account, {
    checkId: check.id,
    checkLabel: check.guestName || check.label,
    breakdown,
    amount,
    tipAmount,
    transferAccount: findTransferAccount(staff, readText(request, "financeWalletId")),
  });
}

/** Records a payment. If `saleId` is given, its sale exists already. */
export function notePayment(
  staff: Cashier,
  account: CountedAccount,
  paid: Pick<StoredPayment, "checkId" | "checkLabel" | "breakdown" | "amount" | "tipAmount" | "transferAccount"> & {
    saleId?: string;
    at?: string;
  },
): { account: CountedAccount; payment: StoredPayment } {
  const { draft, profile } = staff;
  const id = draft.newId();
  const shiftId = findOpenShift(staff)?.id;
  const payment: StoredPayment = {
    id,
    ...paid,
    ...(shiftId && { shiftId }),
    refundedAmount: 0,
    reversals: [],
    dishes: findPaidDishes(account, paid.checkId, roundTo(paid.amount - paid.tipAmount, 2)),
    saleId: paid.saleId || `restaurant-${id}`,
    at: paid.at || draft.now,
    profileId: profile.id,
  };
  const { stored } = account;
  const changed = changeAccount(staff, account.id, { ...stored, payments: [...stored.payments, payment] });
  const kept = findPayment(changed, id) ?? payment;
  if (!paid.saleId) addPaymentSale(staff, changed, kept);
  countPayment(staff, shiftId, { after: kept });
  return { account: changed, payment: kept };
}

/** Finds a payment as it is stored now. The dishes that it is for can have changed with the account. */
const findPayment = ({ stored }: CountedAccount, paymentId: string) =>
  stored.payments.find(({ id }) => id === paymentId);

/** Gives money back at somebody's request. */
export function reversePayment(staff: Cashier, account: CountedAccount, request: PlainRecord): CountedAccount {
  const payment = findPayment(account, readText(request, "paymentId"));
  if (!payment) throw refuse("Este pago ya no existe. Actualiza pedidos.");
  const reason = readText(request, "reason").slice(0, 240);
  if (!reason) throw new ServiceError("INVALID_ARGUMENT", "Escribe el motivo de la reversión.");
  const amount = roundTo(readNumber(request, "amount"), getAccountDecimals(staff));
  const isTip = request.isTip === true;
  const left = isTip ? getKeptMoney(payment).tip : roundTo(payment.amount - payment.refundedAmount, 2);
  if (amount <= 0 || amount > left) throw refuse("El monto supera lo que queda de este pago. Actualiza pedidos.");
  const type = request.reversalType === "void" ? "void" : "refund";
  const reversed = giveBack(staff, account, { payment, amount, reason, type, isTip });
  if (type === "refund" && request.inCash === true) payInCash(staff, payment, { amount, reason });
  return reversed;
}

/**
 * Takes out of the drawer what a guest gets back in cash for a card payment. The card's own money has stayed in its account,
 * although the payment is worth less now.
 */
function payInCash(
  staff: Cashier,
  payment: StoredPayment,
  { amount, reason }: Pick<Reversal, "amount" | "reason">,
): void {
  const kept = listReturnedParts(payment, amount).filter(({ method }) => method !== "cash");
  if (kept.length === 0) return;
  const note = `Reembolso en efectivo: ${reason}`;
  const payOut = {
    movementType: "pay_out",
    amount: roundTo(sum(kept.map((part) => part.amount)), 2),
    reason: note,
  } as const;
  noteMovement(staff, payOut);
  // The finances no longer have the payment, and so it takes nothing from the card's account.
  if (isOfClosedYear(staff, payment)) return;
  bookMovement(staff, payOut);
  for (const part of kept) {
    bookMovement(staff, { movementType: "pay_in", amount: part.amount, reason: note }, findWallet(payment, part));
  }
}

interface Reversal {
  payment: StoredPayment;
  amount: number;
  reason: string;
  type: "refund" | "void";
  /** True if only the tip is given back. */
  isTip?: boolean;
}

/** Takes money off a payment. The check owes it again, unless it was the tip. */
export function giveBack(staff: Cashier, account: CountedAccount, reversal: Reversal): CountedAccount {
  const { payment, isTip = false, ...returned } = reversal;
  const { stored, dishes } = account;
  // A payment that never took place is missing from no other drawer than its own.
  const turnId = returned.type === "refund" ? findOwnTurn(staff) : undefined;
  const reversed = { ...returned, at: staff.draft.now, profileId: staff.profile.id, ...(turnId && { turnId }) };
  const reduced = {
    ...payment,
    refundedAmount: roundTo(payment.refundedAmount + returned.amount, 2),
    ...(isTip && { returnedTip: roundTo((payment.returnedTip ?? 0) + returned.amount, 2) }),
    reversals: [...payment.reversals, reversed],
    // Keeps only the present dishes of the account, as the sale does. If a canceled order is reopened later, its dishes
    // must not count as paid.
    dishes: Object.fromEntries(dishes.map(({ id }) => [id, payment.dishes[id] ?? 0])),
  };
  const payments = stored.payments.map((known) => (known === payment ? reduced : known));
  const changed = changeAccount(staff, account.id, { ...stored, payments });
  changePaymentSale(staff, changed, findPayment(changed, payment.id) ?? reduced);
  // A refund is taken from the drawer that is open now. A payment that never took place is taken off the shift in which
  // it was entered.
  const drawer = (returned.type === "refund" && findOpenShift(staff)?.id) || payment.shiftId;
  countPayment(staff, drawer, { before: payment, after: reduced });
  return changed;
}
