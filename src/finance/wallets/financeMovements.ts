import type { Fields } from "../../core/rules/cloudValues";
import { isFinanceIncome } from "../../core/rules/financeMovements";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toLowerText } from "../../core/rules/text";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { isOrderAdvance } from "../records/orderAdvances";
import { cashWallet } from "./paymentWallets";
import { resolveSaleWalletId } from "./saleWallets";
import { readMovementDate, type WalletMovement } from "./walletMovements";

const PAYMENT_WALLET = "payment_wallet";

/** Money that somebody puts into an account or takes out of it by hand, or how the account is set up. */
export const isOfPaymentWallet = ({ financeScope, scope, type }: Fields): boolean =>
  toLowerText(firstText(financeScope, scope, type)) === PAYMENT_WALLET;

/** What a finance record moves in the account that it names: by hand, or as a withdrawal that was taken from there. */
export function buildFinanceWalletMovement(finance: FinanceRecord): WalletMovement | null {
  const arrivalWalletId = firstText(finance.arrivalWalletId).slice(0, 120);
  if (arrivalWalletId) return buildArrivalMovement(finance, arrivalWalletId);
  const walletId = firstText(finance.walletId, finance.paymentWalletId, finance.targetPaymentWalletId).slice(0, 120);
  const amount = toAmount(finance.amount);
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

/** Money that was collected at buyers' doors leaves the carrier, and comes into an account by the same record. */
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

/** Where an order's advance lies: with the order's own money, or in the drawer where nobody says how it is paid. */
export const getAdvanceWalletId = (order: Fields): string =>
  resolveSaleWalletId(order, order.paymentMethod || cashWallet.method) || cashWallet.id;

/** What was paid in advance for an order. It goes with the order, and nobody deletes it here. */
export function buildAdvanceMovement(finance: FinanceRecord, order: FinanceSale | undefined): WalletMovement {
  return {
    ...describeFinance(finance),
    sourceType: "order_advance",
    direction: "credit",
    title: "Abono de pedido",
    persisted: false,
    walletId: getAdvanceWalletId(order ?? {}),
    amount: toAmount(finance.amount),
    orderNumber: firstText(finance.orderNumber),
  };
}

function readDirection(finance: FinanceRecord, isOwn: boolean, movementType: string): WalletMovement["direction"] {
  if (isOwn && movementType === "wallet_withdrawal") return "debit";
  const stated = toLowerText(finance.direction || finance.financeDirection).trim();
  if (stated === "debit" || stated === "credit") return stated;
  // What leaves the store's profit can't come into its account.
  return isOwn || isFinanceIncome(finance) ? "credit" : "debit";
}

/** What any movement says that comes from a finance record. */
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
