import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { isSameDaneCity } from "../places/municipalities";
import type { ShippingOrder } from "./shippingOrder";
import { clipText, joinPlace } from "./values";

/** The address of the store's warehouse. The code is the one that carriers use for its municipality. */
interface ShippingOrigin {
  address: string;
  city: string;
  department: string;
  code: string;
  label: string;
}

export function getShippingOrigin(storeSettings: unknown): ShippingOrigin {
  const settings = toFields(storeSettings);
  return combineOrigins([
    {
      address: settings.shippingOriginAddress,
      city: settings.shippingOriginCity,
      department: settings.shippingOriginDepartment,
      code: settings.shippingOriginCode,
      label: settings.shippingOriginLabel,
    },
    toFields(settings.shippingOrigin),
  ]);
}

/**
 * Returns the origin of an order's parcel. If the order was already quoted, it keeps the municipality of that quote.
 */
export function getOrderShippingOrigin(
  order: ShippingOrder,
  storeOrigin: unknown,
  savedRequest?: unknown,
): ShippingOrigin {
  const { nombre: city, departamento: department, codigo: code } = toFields(toFields(savedRequest).origen);
  const orderOrigins = [order.shippingOrigin, toFields(order.shipping).origin];
  return combineOrigins([{ city, department, code }, ...[storeOrigin, ...orderOrigins].map(toFields)]);
}

/**
 * Takes each part from the first origin that has it. The code must belong to the chosen city, since carriers go by the
 * code.
 */
function combineOrigins(origins: readonly Fields[]): ShippingOrigin {
  const first = (part: keyof ShippingOrigin, length: number, among = origins) =>
    clipText(firstText(...among.map((origin) => origin[part])), length);
  const city = first("city", 80);
  const ofThisCity = origins.filter((origin) => !origin.city || isSameDaneCity(toText(origin.city), city));
  const department = first("department", 80);
  return {
    address: first("address", 180),
    city,
    department,
    code: first("code", 40, ofThisCity),
    label: first("label", 140, ofThisCity) || joinPlace(city, department),
  };
}
