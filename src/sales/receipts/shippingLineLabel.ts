/*
 * Labels the shipping amount, naming the carrier unless its name is blank.
 */
import type { ReceiptSection } from "./receipt";

export function getShippingLineLabel({ shippingCarrierName = "" }: ReceiptSection): string {
  const carrier = shippingCarrierName.trim();
  return carrier ? `Envio (${carrier})` : "Envio";
}
