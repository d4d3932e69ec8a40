import { parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { asArray, toText } from "../../core/rules/text";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { buildMapSearchUrl, normalizeGeoPoint } from "../settings/location";

const restaurantDeliveryStatusLabels: Readonly<Record<string, string>> = {
  unassigned: "Sin domiciliario",
  assigned: "Domiciliario asignado",
  dispatched: "En camino",
  delivered: "Entregado",
  undelivered: "No se entregó",
};

const stepLabels: Readonly<Record<string, string>> = {
  assigned: "Domiciliario asignado",
  dispatched: "Pedido despachado",
  delivered: "Entrega confirmada",
  undelivered: "No se entregó",
};

/** Who takes an order along. */
export interface CourierAssignment {
  courierName: string;
  courierPhone: string;
}

/** Where an order goes, and who brings it. */
export interface DeliveryDetails extends CourierAssignment {
  statusLabel: string;
  address: string;
  addressReference: string;
  /** The address of the map; empty if nothing says where the place is. */
  mapUrl: string;
  phone: string;
  /** The number to dial; empty for a text that can't be one. */
  dialString: string;
  distanceKm: number;
  estimatedMinutes: { min: number; max: number };
  fee: number;
  steps: DeliveryStep[];
}

export interface DeliveryStep {
  id: string;
  label: string;
  who: string;
  /** An ISO text, empty where nobody noted it. */
  at: string;
}

export function readDeliveryDetails(order: RestaurantOrder): DeliveryDetails {
  const delivery = toFields(order.restaurantDelivery);
  const { name, phone: courierPhone } = toFields(delivery.assignee);
  const { min, max } = toFields(delivery.estimatedMinutes);
  const address = toText(delivery.address).trim();
  const phone = (toText(delivery.phone) || order.customerPhone).trim();
  return {
    statusLabel: restaurantDeliveryStatusLabels[toText(delivery.status).trim().toLowerCase()] ?? "Sin domiciliario",
    courierName: toText(name).trim(),
    courierPhone: toText(courierPhone).trim(),
    address,
    addressReference: toText(delivery.addressReference).trim(),
    mapUrl: findOnMap(delivery.customerLocation, address),
    phone,
    dialString: toDialString(phone),
    distanceKm: parseNonNegative(delivery.distanceKm),
    estimatedMinutes: { min: parseNonNegative(min), max: parseNonNegative(max) },
    fee: parseNonNegative(delivery.deliveryFee ?? order.deliveryFee),
    steps: asArray(delivery.history).map(readStep),
  };
}

const distanceStyle = new Intl.NumberFormat("es-CO", { minimumFractionDigits: 1, maximumFractionDigits: 1 });

/** "2,4 km · 25–35 min · $ 6.000". Of an order that was taken at the till nobody has measured the way: then only the fee is said. */
export function describeWay({ distanceKm, estimatedMinutes, fee }: DeliveryDetails): string {
  const { min, max } = estimatedMinutes;
  const known = [distanceKm > 0 && `${distanceStyle.format(distanceKm)} km`, max > 0 && `${min}–${max} min`];
  return [...known, formatMoney(fee)].filter(Boolean).join(" · ");
}

/** The point that the guest chose is better than any address. */
function findOnMap(customerLocation: unknown, address: string): string {
  const { latitude, longitude } = normalizeGeoPoint(toFields(customerLocation));
  const place = latitude !== null && longitude !== null ? `${latitude},${longitude}` : address;
  return place && buildMapSearchUrl(place);
}

const LEAST_DIGITS = 6;

function toDialString(phone: string): string {
  const dialled = phone.replace(/[^\d+]/g, "").replace(/(?!^)\+/g, "");
  return dialled.replace("+", "").length >= LEAST_DIGITS ? dialled : "";
}

function readStep(stored: unknown, position: number): DeliveryStep {
  const { id, type, courierName, profileName, at } = toFields(stored);
  return {
    id: toText(id) || String(position),
    label: stepLabels[toText(type)] ?? toText(type),
    who: toText(courierName) || toText(profileName) || "Equipo del restaurante",
    at: toText(at),
  };
}
