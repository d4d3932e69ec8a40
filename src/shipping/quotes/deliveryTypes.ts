/*
 * Lists the ways 99Envios can deliver a parcel and resolves loosely named choices to one of them.
 * A choice in the form is matched by value; without one, ids and then names are searched, first in
 * the form and then in the saved request. The lookups that return a type fall back to delivery to
 * an address, whereas the id lookup reports 0 when nothing is named.
 */
import { toFields } from "../../core/rules/cloudValues";
import { toLowerText } from "../../core/rules/text";
import { parsePositiveInteger } from "./values";

interface Envios99DeliveryType {
  value: "address" | "office" | "rural";
  apiId: number;
  apiLabel: string;
  label: string;
  description: string;
  preShipmentSupported: boolean;
}

const toAddress: Envios99DeliveryType = {
  value: "address",
  apiId: 1,
  apiLabel: "ENTREGA EN DIRECCION",
  label: "Entrega en direccion",
  description: "Entrega del paquete en la direccion del destinatario.",
  preShipmentSupported: true,
};

export const envios99DeliveryTypes: readonly Envios99DeliveryType[] = [
  toAddress,
  {
    value: "office",
    apiId: 2,
    apiLabel: "ENTREGA EN OFICINA",
    label: "Entrega en oficina",
    description: "El destinatario reclama el paquete en oficina segun disponibilidad de transportadora.",
    preShipmentSupported: false,
  },
  {
    value: "rural",
    apiId: 3,
    apiLabel: "ENTREGA A VEREDAS",
    label: "Entrega a veredas",
    description: "Puede cambiar disponibilidad, tiempos y costos segun transportadora.",
    preShipmentSupported: false,
  },
];

/**
 * The match is exact, so "Office" with a capital gives delivery to the address.
 */
export function getEnvios99DeliveryType(value?: unknown): Envios99DeliveryType {
  return envios99DeliveryTypes.find((type) => type.value === value) ?? toAddress;
}

export function getEnvios99DeliveryTypeByApiId(apiId?: unknown): Envios99DeliveryType {
  // The conversion lets a saved "2" match 2, while undefined becomes NaN, which equals no id.
  return envios99DeliveryTypes.find((type) => type.apiId === Number(apiId)) ?? toAddress;
}

/**
 * Returns the delivery type's number in the API, from a form or a saved shipment. Both can name it in many ways.
 * Returns 0 when they don't.
 */
export function getEnvios99DeliveryTypeApiId(shipment: unknown): number {
  const fields = toFields(shipment);
  // An id beats a name, even when the id is only in quoteRequest and the name is in the shipment
  // itself.
  const sources = [fields, toFields(fields.quoteRequest)];
  const apiId = sources
    .flatMap(({ deliveryTypeApiId, idTipoEntrega, IdTipoEntrega }) => [deliveryTypeApiId, idTipoEntrega, IdTipoEntrega])
    .map((id) => parsePositiveInteger(id))
    .find(Boolean);
  // The id isn't compared with the list, so 7 is returned as 7.
  if (apiId) return apiId;
  const name = sources.map(({ deliveryType, tipoEntrega }) => deliveryType ?? tipoEntrega).find(Boolean);
  return envios99DeliveryTypes.find(({ value }) => value === toLowerText(name).trim())?.apiId ?? 0;
}

export function getFormDeliveryType(form: unknown, savedRequest?: unknown): Envios99DeliveryType {
  const { deliveryType, tipoEntrega } = toFields(form);
  const chosen = deliveryType || tipoEntrega;
  if (chosen) return getEnvios99DeliveryType(chosen);
  // The saved request replaces any quoteRequest of the form, even when it is undefined. An id of 0
  // ends as delivery to the address.
  return getEnvios99DeliveryTypeByApiId(
    getEnvios99DeliveryTypeApiId({ ...toFields(form), quoteRequest: savedRequest }),
  );
}

export function isAddressDelivery(form: unknown, savedRequest?: unknown): boolean {
  return getFormDeliveryType(form, savedRequest).apiId === toAddress.apiId;
}
