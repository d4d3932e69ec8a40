import { formatMoney } from "../../../core/rules/money";
import type { PosOutboxPayload } from "../../../sales/records/saleRecords";
import type { PosSettings } from "../../sale/posShell";

/** Says that the sale is safe, and whether the cloud already has it. */
export function describeStoredSale(
  { transactionType, order }: PosOutboxPayload,
  orderNumber: string,
  { cloudSyncEnabled, isOnline }: Pick<PosSettings, "cloudSyncEnabled" | "isOnline">,
): string {
  if (transactionType === "layaway") {
    const credit = `Fiado ${orderNumber} guardado`;
    if (!cloudSyncEnabled) return `${credit} localmente en este dispositivo.`;
    return isOnline ? `${credit}. Sincronizando...` : `${credit} localmente. Se sincronizara al volver la conexion.`;
  }
  const kind = transactionType === "sale" ? "Venta" : order?.madeToOrderDownPayment ? "Pedido con abono" : "Pedido";
  const what = `${kind} ${orderNumber}`;
  if (!cloudSyncEnabled) return `${what} registrado en este dispositivo.`;
  return isOnline
    ? `${what} registrado. Sincronizando...`
    : `${what} guardado localmente. Se sincronizara al recuperar conexion.`;
}

/** The message for a sale that the cloud has accepted. */
export function describeOnlineSale({ transactionType, order }: PosOutboxPayload, orderNumber: string): string {
  if (transactionType === "sale") return `Venta ${orderNumber} registrada exitosamente`;
  if (transactionType === "layaway") return `Fiado ${orderNumber} creado y vinculado al pedido.`;
  return order?.madeToOrderDownPayment
    ? `Pedido con abono ${orderNumber} creado. Saldo pendiente: ${formatMoney(order?.pendingAccountingAmount)}.`
    : `Pedido contra entrega ${orderNumber} creado. No afecta finanzas hasta entregarse.`;
}
