import { type Fields, toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { mayAsStaff } from "../../core/rules/permissions";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText } from "../../core/rules/text";
import { getCatalogOrderBuyerName } from "../../customers/buyer";
import type { PosSettings } from "../sale/posShell";

/** The id of a buyer's transfer that the store has neither confirmed nor turned down; empty for any other order. */
export function getPendingTransferId({ source, paymentStatus, catalogPayment }: Fields): string {
  const isPending = source === "catalog_payment_transfer" && paymentStatus === "awaiting_manual_transfer";
  return isPending ? firstText(toFields(catalogPayment).sessionId) : "";
}

/** The cloud takes a decision about a buyer's money from nobody else. */
export const mayDecideTransfers = ({ selectedProfile }: Pick<PosSettings, "selectedProfile">): boolean =>
  mayAsStaff(selectedProfile, "catalog_payments_manage");

/** A warning before a transfer is turned down: the buyer may have sent the money. */
export function describeRefusal(order: Fields): string {
  const buyer = getCatalogOrderBuyerName(order) || "El comprador";
  const amount = formatMoney(toAmount(order.total));
  return `${buyer} paga ${amount} por transferencia. Revisa que no haya llegado: si continúas, leerá «Cancelado» y sus productos vuelven a la venta.`;
}
