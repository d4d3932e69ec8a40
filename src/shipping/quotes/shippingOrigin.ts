import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { ShippingOrder } from "./shippingOrder";
import { clipText, joinPlace } from "./values";

/** The store's warehouse. The code is that of its municipality, by which carriers know places. */
export interface ShippingOrigin {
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

/** Where the parcel of an order leaves from. A quote that was made for it keeps its municipality. */
export function getOrderShippingOrigin(
  order: ShippingOrder,
  storeOrigin: unknown,
  savedRequest?: unknown,
): ShippingOrigin {
  const { nombre: city, departamento: department, codigo: code } = toFields(toFields(savedRequest).origen);
  const orderOrigins = [order.shippingOrigin, toFields(order.shipping).origin];
  return combineOrigins([{ city, department, code }, ...[storeOrigin, ...orderOrigins].map(toFields)]);
}

/** Each part from the first that has it. */
function combineOrigins(origins: readonly Fields[]): ShippingOrigin {
  const first = (part: keyof ShippingOrigin, length: number) =>
    clipText(firstText(...origins.map((origin) => origin[part])), length);
  const city = first("city", 80);
  const department = first("department", 80);
  return {
    address: first("address", 180),
    city,
    department,
    code: first("code", 40),
    label: first("label", 140) || joinPlace(city, department),
  };
}
