import { toFields } from "../../core/rules/cloudValues";
import { toLowerText } from "../../core/rules/text";
import { restaurantPaymentMethods } from "../settings/paymentSettings";

const PAY_ON_RECEIVE_MODES = ["al_recibir", "cash_on_delivery", "on_receive"];

/** Whether the order is paid when it is brought. That says when it is paid, and not by which method. */
export function isPayOnReceiveOrder(order: unknown): boolean {
  const { restaurantDelivery, paymentMode, payment, paymentStatus, paymentMethod } = toFields(order);
  const modes = [toFields(restaurantDelivery).paymentMode, paymentMode, toFields(payment).mode];
  return [...modes, paymentStatus, paymentMethod].some((mode) =>
    PAY_ON_RECEIVE_MODES.includes(toLowerText(mode).trim().replace(/\s+/g, "_")),
  );
}

/** Whether the guest has chosen to transfer the money, and nobody has noted yet that it came. Nobody asks for it at the door. */
export const awaitsTransfer = ({ paymentStatus }: { paymentStatus: string }): boolean =>
  paymentStatus === "awaiting_manual_transfer";

const METHOD_LABELS = new Map<string, string>([
  ...restaurantPaymentMethods.map(({ id, label }) => [id, label] as const),
  ["gateway", "Pasarela"],
  ...PAY_ON_RECEIVE_MODES.map((mode) => [mode, "Pago al recibir (condición)"] as const),
]);

export const getAccountMethodLabel = (method: unknown): string =>
  METHOD_LABELS.get(toLowerText(method).trim()) ?? "Otro medio";

const STATUS_LABELS = new Map([
  ["captured", "Cobrado"],
  ["paid", "Pagado"],
  ["partial", "Abono registrado"],
  ["pending", "Pendiente"],
  ["partially_refunded", "Reembolso parcial"],
  ["refunded", "Reembolsado"],
  ["reversed", "Reversado"],
  ["void", "Anulado"],
  ["voided", "Anulado"],
  ["canceled", "Cancelado"],
  ["cancelled", "Cancelado"],
  ["failed", "Fallido"],
]);

export const getPaymentStatusLabel = (status: unknown): string =>
  STATUS_LABELS.get(toLowerText(status).trim()) ?? "Estado por confirmar";
