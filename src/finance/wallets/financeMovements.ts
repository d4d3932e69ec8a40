import type { Fields } from "../../core/rules/cloudValues";
import { isFinanceIncome } from "../../core/rules/financeMovements";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { firstText, toLowerText } from "../../core/rules/text";
import { getPaidBefore } from "../drawer/payouts";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { isCreditAdvance, isOrderAdvance } from "../records/orderAdvances";
import { divideByPayment, getWorkPaymentWalletId, listPayments } from "./saleWallets";
import { readMovementDate, type WalletMovement } from "./walletMovements";

const PAYMENT_WALLET = "payment_wallet";

/** True for deposits, withdrawals and settings of an account. */
export const isOfPaymentWallet = ({ financeScope, scope, type }: Fields): boolean =>
  toLowerText(firstText(financeScope, scope, type)) === PAYMENT_WALLET;

/** The movement of a finance record in the account that it names, if it names one. */
export function buildFinanceWalletMovement(finance: FinanceRecord): WalletMovement | null {
  const arrivalWalletId = firstText(finance.arrivalWalletId).slice(0, 120);
  if (arrivalWalletId) return buildArrivalMovement(finance, arrivalWalletId);
  const walletId = firstText(finance.walletId, finance.paymentWalletId, finance.targetPaymentWalletId).slice(0, 120);
  const amount = Math.max(0, withoutDust(toAmount(finance.amount) - getPaidBefore(finance)));
  const isOwn = isOfPaymentWallet(finance);
  const movementType = toLowerText(firstText(finance.paymentWalletMovementType, finance.movementType));
  const isMovement = !isOrderAdvance(finance) && !(isOwn && movementType === "wallet_config");
  if (!walletId || !amount || !isMovement) return null;
  const direction = readDirection(finance, isOwn, movementType);
  return {
    ...describeFinance(finance),
    sourceType: isOwn ? movementType || "manual_adjustment" : "finance_withdrawal_destination",
    walletId,
    direction,
    amount,
    title: direction === "credit" ? "Ingreso manual" : "Retiro manual",
  };
}

/**
 * When a carrier hands money over, one record both takes it from the carrier's balance and brings it into an account.
 */
function buildArrivalMovement(finance: FinanceRecord, walletId: string): WalletMovement {
  return {
    ...describeFinance(finance),
    sourceType: "cash_on_delivery_arrival",
    walletId,
    direction: "credit",
    amount: toAmount(finance.amount),
    title: "Dinero contra entrega",
  };
}

/** An advance for an order, in each account that it went to. It can't be deleted here, since it belongs to the order. */
export function buildAdvanceMovements(finance: FinanceRecord, order: FinanceSale | undefined): WalletMovement[] {
  const movement = {
    ...describeFinance(finance),
    sourceType: "order_advance",
    direction: "credit",
    title: "Abono de pedido",
    persisted: false,
    orderNumber: firstText(finance.orderNumber),
  } as const;
  const amount = toAmount(finance.amount);
  if (!order || !isCreditAdvance(finance)) {
    return [{ ...movement, walletId: getWorkPaymentWalletId(finance, order ?? {}), amount }];
  }
  return divideByPayment(listPayments(order, amount), () => movement);
}

function readDirection(finance: FinanceRecord, isOwn: boolean, movementType: string): WalletMovement["direction"] {
  if (isOwn && movementType === "wallet_withdrawal") return "debit";
  const stated = toLowerText(finance.direction || finance.financeDirection).trim();
  if (stated === "debit" || stated === "credit") return stated;
  // A withdrawal of the store's profit can't be a deposit into its account.
  return isOwn || isFinanceIncome(finance) ? "credit" : "debit";
}

/** The fields that every movement takes from its finance record. */
export function describeFinance(finance: FinanceRecord) {
  return {
    id: finance.id,
    sourceKey: `finance:${finance.id}`,
    date: readMovementDate(finance.date, finance.createdAt, finance.updatedAt),
    detail: firstText(finance.note, finance.reason) || "Sin nota",
    profileName: firstText(finance.profileName),
    finance,
    persisted: true,
  };
}
