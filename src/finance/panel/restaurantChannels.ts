import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText } from "../../core/rules/text";

export type RestaurantSaleChannel = "table" | "delivery" | "pickup" | "counter";

/** The ways in which a restaurant serves its guests, in the order in which its income is listed. */
export const restaurantSaleChannels: readonly { id: RestaurantSaleChannel; label: string }[] = [
  { id: "table", label: "A mesa" },
  { id: "delivery", label: "Domicilios" },
  { id: "pickup", label: "Para recoger" },
  { id: "counter", label: "Mostrador / caja" },
];

/** The words that tills, the digital menu and older versions use for them. */
const CHANNEL_WORDS: Record<Exclude<RestaurantSaleChannel, "counter">, readonly string[]> = {
  delivery: ["delivery", "domicilio", "shipping"],
  pickup: ["pickup", "recoger", "takeaway", "take_away", "take-out", "takeout"],
  table: ["table", "mesa", "dine_in", "dine-in", "on_site"],
};

export function getRestaurantSaleChannel(sale: Fields): RestaurantSaleChannel {
  const { restaurantSource, fulfillmentType, serviceMode, diningOption, orderChannel, channel } = sale;
  const mode = toLowerText(
    firstText(restaurantSource, fulfillmentType, serviceMode, diningOption, orderChannel, channel),
  );
  if (CHANNEL_WORDS.delivery.includes(mode) || toFields(sale.shipping).enabled === true) return "delivery";
  if (CHANNEL_WORDS.pickup.includes(mode)) return "pickup";
  if (CHANNEL_WORDS.table.includes(mode) || sale.tableNumber || sale.tableCode) return "table";
  return "counter";
}

export function getRestaurantChannelLabel(sale: Fields): string {
  const channel = getRestaurantSaleChannel(sale);
  return restaurantSaleChannels.find(({ id }) => id === channel)?.label ?? "";
}

/** The name on the bill: the guest's, or else the table's. */
export function getRestaurantAccountName(sale: Fields): string {
  const { customerName, customerSnapshot, tableLabel, tableNumber } = sale;
  const name = firstText(customerName, toFields(customerSnapshot).name, tableLabel);
  return name || (tableNumber ? `Mesa ${tableNumber}` : "Cuenta sin nombre");
}
