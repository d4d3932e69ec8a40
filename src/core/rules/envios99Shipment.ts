import { type Fields, isRecord, toCompactKey, toFields } from "./cloudValues";
import { toLowerText, toText } from "./text";

/** An order and the places where it may keep its shipment, the older ones included. */
export interface ShippedOrder {
  id?: unknown;
  shipping?: unknown;
  shippingEnvios99?: unknown;
  shippingQuoteSnapshot?: unknown;
  envios99?: unknown;
  marketplace?: unknown;
  marketplaceProvider?: unknown;
  source?: unknown;
}

/** Any of them shows that the carrier knows the shipment. */
const REFERENCE_FIELDS = [
  "quoteId",
  "providerQuoteId",
  "guideNumber",
  "providerRef",
  "numeroPreenvio",
  "numero_guia",
  "numeroGuia",
  "guia",
  "cancelManualRequired",
  "guide_cancel_manual_required",
];

/** Whether the carrier was asked to collect money at the door. Undefined where the shipment doesn't say it. */
export function readAskedCollection(order: ShippedOrder): boolean | undefined {
  const shipment = toFields(getEnvios99Shipment(order));
  const stated = [shipment.AplicaContrapago, toFields(shipment.quoteRequest).AplicaContrapago];
  return stated.find((value) => typeof value === "boolean");
}

/** The order's 99Envios quote or guide; undefined where a marketplace or another carrier brings the parcel. */
export function getEnvios99Shipment(order: ShippedOrder): Fields | undefined {
  const shipping = toFields(order.shipping);
  if (isShippedElsewhere(order, shipping)) return undefined;
  const places = [
    shipping.envios99,
    shipping.quoteSnapshot,
    order.shippingEnvios99,
    order.shippingQuoteSnapshot,
    order.envios99,
  ];
  const shipment = places.filter(isRecord).find((record) => isFrom99Envios(record) || hasReference(record));
  if (!shipment) return hasReference(shipping) ? shipping : undefined;
  if (isShippedElsewhere(order, shipment)) return undefined;
  const { id, quoteId, providerQuoteId } = shipment;
  const isNamedById = isFrom99Envios(shipment) && id && !quoteId && !providerQuoteId;
  return isNamedById ? { ...shipment, quoteId: toText(id).trim() } : shipment;
}

/** Whether a marketplace or another carrier brings the parcel. */
export function isShippedElsewhere(
  { marketplace, marketplaceProvider, source, shipping }: ShippedOrder,
  record: Fields,
) {
  const seller = toLowerText(toFields(marketplace).provider || marketplaceProvider || source);
  const carrier = toText(record.provider || toFields(shipping).provider).trim();
  return seller === "mercadolibre" || (carrier !== "" && !names99Envios(carrier));
}

function isFrom99Envios({ provider, providerLabel }: Fields): boolean {
  return names99Envios(provider || providerLabel);
}

/** However it is written: "99envios", "99Envíos", "99 Envios". */
function names99Envios(name: unknown): boolean {
  return toCompactKey(name).includes("99envios");
}

function hasReference(record: Fields): boolean {
  return REFERENCE_FIELDS.some((field) => record[field]) || /99envios|guide|guia/.test(toLowerText(record.status));
}
