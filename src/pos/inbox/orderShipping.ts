import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";

/** What the buyer pays for the shipping, and the carrier's offer that they chose. */
export function readOrderShipping({ shipping, shippingSelection }: Fields): { amount: number; quote: Fields | null } {
  const { amount, estimatedPrice, envios99 } = toFields(shipping);
  const price = isRecord(shipping) ? toAmount(amount) || toAmount(estimatedPrice) : toAmount(shipping);
  const offer = isRecord(envios99) ? envios99 : null;
  const quote = isRecord(shippingSelection) ? { ...shippingSelection, provider: "99envios" } : offer;
  return { amount: price, quote };
}
