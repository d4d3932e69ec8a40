import type { CatalogSectionValues } from "./catalogBlock";
import { USUAL_CONTACT_MESSAGE } from "./catalogContactSettings";

type SwitchedValues = Pick<CatalogSectionValues, "catalogEnabled" | "catalogContactMessage">;

/**
 * Turns the catalog on or off. If it has no message for the store's chat when it is turned on, it gets the default one.
 */
export function switchCatalog(
  isOn: boolean,
  { catalogContactMessage }: Pick<SwitchedValues, "catalogContactMessage">,
  restaurantMode: boolean,
): Partial<SwitchedValues> {
  const message = restaurantMode ? "Hola, quiero hacer un pedido" : USUAL_CONTACT_MESSAGE;
  const isWordless = isOn && !catalogContactMessage.trim();
  return { catalogEnabled: isOn, ...(isWordless && { catalogContactMessage: message }) };
}
