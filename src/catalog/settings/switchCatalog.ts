import type { CatalogSectionValues } from "./catalogBlock";
import { USUAL_CONTACT_MESSAGE } from "./catalogContactSettings";

type SwitchedValues = Pick<CatalogSectionValues, "catalogEnabled" | "catalogContactMessage">;

/** A catalog that opens without a message of its own for the store's chat gets the usual one. */
export function switchCatalog(
  isOn: boolean,
  { catalogContactMessage }: Pick<SwitchedValues, "catalogContactMessage">,
  restaurantMode: boolean,
): Partial<SwitchedValues> {
  const message = restaurantMode ? "Hola, quiero hacer un pedido" : USUAL_CONTACT_MESSAGE;
  const isWordless = isOn && !catalogContactMessage.trim();
  return { catalogEnabled: isOn, ...(isWordless && { catalogContactMessage: message }) };
}
