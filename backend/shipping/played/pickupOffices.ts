/*
 * Answers which offices of a carrier hold parcels for pickup, by combining two fixed offices with
 * the carrier and city asked for. An unsupported carrier and a malformed city code each give an
 * empty list with their own status.
 */
import { normalizeOfficePickupCarrier } from "../../../src/shipping/quotes/officePickup";
import type { PickupOffices } from "../../services/carriers";

const OFFICES = [
  { code: "CEN", name: "Oficina Centro", address: "Carrera 7 # 12-40" },
  { code: "TER", name: "Oficina Terminal", address: "Calle 30 # 22-15, local 4" },
];

/** Lists where buyers can fetch parcels in a city. Each carrier with offices has two in every city. */
export function listPickupOffices(carrierName: string, cityDane: string): PickupOffices {
  const carrier = normalizeOfficePickupCarrier(carrierName);
  if (!carrier) return { status: "carrier_not_supported", offices: [] };
  if (!/^\d{8}$/.test(cityDane)) return { status: "no_offices", offices: [] };
  // For the city "76001000" and the office "CEN", the operational code is "76001CEN", while the
  // office id keeps all eight digits.
  const offices = OFFICES.map(({ code, name, address }) => ({
    officeId: `${carrier}-${cityDane}-${code}`,
    operationalCode: `${cityDane.slice(0, 5)}${code}`,
    carrier,
    name,
    address,
    cityDane,
    source: "99envios",
    pickupEnabled: true,
  }));
  return { status: "ready", offices };
}
