import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";

/** Of a buyer's transfer that the store has neither seen nor turned down; empty for every other order. */
export function getPendingTransferId({ source, paymentStatus, catalogPayment }: Fields): string {
  const isPending = source === "catalog_payment_transfer" && paymentStatus === "awaiting_manual_transfer";
  return isPending ? firstText(toFields(catalogPayment).sessionId) : "";
}
