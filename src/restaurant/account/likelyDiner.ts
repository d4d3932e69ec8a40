import { digitsOnly, removeAccents, toLowerText } from "../../core/rules/text";
import { hasRegisteredValue, isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { AccountCheck } from "./restaurantAccount";

const toNameKey = (name: unknown) => removeAccents(toLowerText(name)).trim();

/**
 * The registered diner whom an order names, by phone or else by a name that only one has: the till proposes them, and asks for their
 * consent all the same. Empty where nothing tells who it is.
 */
export function findLikelyDiner(
  customers: readonly CustomerRecord[],
  { customerName, customerPhone }: Pick<RestaurantOrder, "customerName" | "customerPhone">,
  { guestName }: Pick<AccountCheck, "guestName">,
): string {
  // At a table with several guests, the order's phone isn't that of a guest with a name.
  const phone = guestName ? "" : digitsOnly(customerPhone);
  const byPhone = hasRegisteredValue(phone) && customers.find((customer) => digitsOnly(customer.phone) === phone);
  if (byPhone) return byPhone.id;
  const name = toNameKey(guestName || customerName);
  if (!name) return "";
  const [found, ...others] = customers.filter(
    (customer) => !isGeneralCustomer(customer) && toNameKey(customer.name) === name,
  );
  return found && others.length === 0 ? found.id : "";
}
