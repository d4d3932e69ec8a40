import type { Fields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import type { TeamProfile } from "../../core/rules/profiles";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toText } from "../../core/rules/text";
import { isForCarrier } from "../../sales/parcel/carrierNames";

/** Who has handed an order over. Empty in a store without profiles, and missing where an earlier version did it. */
export interface Deliverer {
  deliveredByProfileId?: string;
  deliveredByProfileName?: string;
}

export const describeDeliverer = (profile: Pick<TeamProfile, "id" | "name"> | null) => ({
  deliveredByProfileId: profile?.id ?? "",
  deliveredByProfileName: profile?.name ?? "",
});

/**
 * An order counts once, though two people have handed it over. Tells the later one what that means for the money in their
 * hands. Empty where it was the same person on another device, as far as the store tells them apart, or where a carrier has
 * the money.
 */
export function describeSoldBefore(delivered: Fields, unsold: Fields, profileId: string): string {
  if (delivered.deliveredByProfileId === profileId || isForCarrier(delivered.shipping)) return "";
  const number = firstText(delivered.orderNumber, unsold.orderNumber, delivered.id);
  const name = toText(delivered.deliveredByProfileName);
  const amount = formatMoney(toAmount(unsold.total));
  return name
    ? `Pedido ${number}: ya lo cobró ${name}. Si recibiste ${amount}, sobran en tu caja.`
    : `Pedido ${number}: ya se cobró en otro dispositivo. Si lo pagaron dos veces, sobran ${amount} en tu caja.`;
}
