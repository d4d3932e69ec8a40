import { toFields } from "../../core/rules/cloudValues";
import { normalizeSearchText } from "../../core/rules/search";
import { firstText } from "../../core/rules/text";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import { type DaneMunicipality, findDaneMunicipality, isSameDaneCity } from "../places/municipalities";
import { buildEnvios99QuoteForm } from "../quotes/quoteForm";
import type { ShippingOrder } from "../quotes/shippingOrder";
import { joinPlace } from "../quotes/values";
import { buildOrderPreShipmentRequest } from "./preShipmentRequest";

/** The person who gets a parcel, and where. */
export interface ParcelRecipient {
  name: string;
  address: string;
  city: string;
  department: string;
  /** The city's code, by which carriers go. A sale has none. */
  cityCode: string;
}

/** Returns what the label of an order will say, if the order has its quote and its customer as they are now. */
export function readLabelRecipient(order: ShippingOrder): ParcelRecipient {
  const { destinoNombre, destinoDepartamento } = buildEnvios99QuoteForm(order, null);
  const { nombre, primerApellido, segundoApellido, direccion, idLocalidad } = buildOrderPreShipmentRequest(order, {
    observation: "",
  }).Destinatario;
  return {
    name: [nombre, primerApellido, segundoApellido].filter(Boolean).join(" "),
    address: direccion,
    city: destinoNombre,
    department: destinoDepartamento,
    cityCode: idLocalidad,
  };
}

/**
 * Returns what was agreed in the sale, as its detail shows it. A customer can also have a separate address for parcels,
 * which no screen shows and the label prefers.
 */
export function readSoldRecipient(order: ShippingOrder): ParcelRecipient {
  const { address, shippingAddress, neighborhood, barrio, city, department, state } = toFields(order.customerSnapshot);
  const shipping = toFields(order.shipping);
  const inQuarter = (street: unknown) =>
    [firstText(street), firstText(neighborhood, barrio)].filter(Boolean).join(", ");
  return {
    name: getOrderCustomerName({ ...order }),
    address: address
      ? inQuarter(address)
      : firstText(order.customerAddress, inQuarter(shippingAddress), shipping.address, shipping.destinationAddress),
    city: firstText(city, shipping.city),
    department: firstText(department, state),
    cityCode: "",
  };
}

type Municipalities = readonly DaneMunicipality[];

/** Lists what differs between two recipients, however it is written. */
export function listRecipientChanges(
  one: ParcelRecipient,
  other: ParcelRecipient,
  municipalities: Municipalities = [],
): ("name" | "address" | "city")[] {
  const isSame = {
    name: normalizeSearchText(one.name) === normalizeSearchText(other.name),
    address: normalizeSearchText(one.address) === normalizeSearchText(other.address),
    city: isSameCity(one, other, municipalities),
  };
  return (["name", "address", "city"] as const).filter((field) => !isSame[field]);
}

function isSameCity(one: ParcelRecipient, other: ParcelRecipient, municipalities: Municipalities): boolean {
  if (one.cityCode && other.cityCode) return one.cityCode === other.cityCode;
  const [here, there] = [findCity(one, municipalities), findCity(other, municipalities)];
  return here && there ? here === there : isSameDaneCity(one.city, other.city);
}

const findCity = ({ city, department, cityCode }: ParcelRecipient, municipalities: Municipalities) =>
  findDaneMunicipality(municipalities, { city, department, code: cityCode });

/** Names the city. The code counts for the carrier, whatever name stands beside it. */
export const nameRecipientCity = (place: ParcelRecipient, municipalities: Municipalities): string =>
  (place.cityCode && findCity(place, municipalities)?.label) || joinPlace(place.city, place.department);
