import { isVoid } from "../../core/rules/orderState";
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { isLayawayPaid, type LayawayWithStatus } from "./creditStatus";
import { getLayawayRemainingBalance } from "./layawayPayments";

/** The fields that these rules read of a credit. */
interface EditedLayaway extends LayawayWithStatus {
  paidAt?: unknown;
  /** True when a change of the goods settled the debt, so that another change can reopen it. */
  settledByOrderEdit?: unknown;
}

/** The reason why the goods can no longer be changed; empty while they can. */
export function getLayawayEditBlockReason(layaway: EditedLayaway): string {
  if (isVoid(layaway)) return "Los fiados anulados o eliminados no se pueden editar.";
  return isLayawayPaid(layaway) && layaway.settledByOrderEdit !== true
    ? "Este fiado ya fue pagado por completo y no se puede editar."
    : "";
}

interface ChangedBalance {
  status: "paid" | "con_saldo";
  paymentStatus: "paid" | "partial" | "pending";
  paidAt: string;
  settledByOrderEdit: boolean;
  updatedAt: string;
}

type LayawayTotalEditResult =
  | { ok: false; code: "layaway-total-below-paid-amount"; message: string; paidAmount: number; total: number }
  | {
      ok: true;
      paidAmount: number;
      total: number;
      remainingBalance: number;
      layawayPatch: ChangedBalance & { total: number; paidAmount: number; remainingBalance: number };
      /** The change to the order that represents the credit. */
      orderPatch: ChangedBalance & { layawayPaidAmount: number; layawayRemainingBalance: number };
    };

/** Recalculates the debt for goods of a different price. They can't cost less than what was already paid. */
export function buildLayawayTotalEditPatch(
  layaway: EditedLayaway,
  newTotal: number,
  now = new Date().toISOString(),
): LayawayTotalEditResult {
  const total = Math.max(0, newTotal);
  const paidAmount = getLayawayPaidAmount(layaway);
  if (subtractAmount(paidAmount, total) > 0) {
    const message =
      "La modificación dejaría el total por debajo de lo ya abonado. Primero reversa los pagos correspondientes en Fiados y vuelve a intentarlo.";
    return { ok: false, code: "layaway-total-below-paid-amount", message, paidAmount, total };
  }
  const remainingBalance = subtractAmount(total, paidAmount);
  const isSettled = remainingBalance === 0;
  const balance: ChangedBalance = {
    status: isSettled ? "paid" : "con_saldo",
    paymentStatus: isSettled ? "paid" : paidAmount > 0 ? "partial" : "pending",
    paidAt: isSettled ? toText(layaway.paidAt) || now : "",
    settledByOrderEdit: isSettled,
    updatedAt: now,
  };
  return {
    ok: true,
    paidAmount,
    total,
    remainingBalance,
    layawayPatch: { ...balance, total, paidAmount, remainingBalance },
    orderPatch: { ...balance, layawayPaidAmount: paidAmount, layawayRemainingBalance: remainingBalance },
  };
}

/** Older records can lack the paid amount: then it is the price less the debt. */
export function getLayawayPaidAmount(layaway: EditedLayaway): number {
  const stored = toText(layaway.paidAmount).trim() ? Number(layaway.paidAmount) : Number.NaN;
  if (stored >= 0 && Number.isFinite(stored)) return stored;
  return subtractAmount(toAmount(layaway.total), getLayawayRemainingBalance(layaway));
}
