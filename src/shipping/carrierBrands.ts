import { toCompactKey } from "../core/rules/cloudValues";
import { getQuoteCarrierName } from "./quotes/carrierNames";

/** A carrier as people know it, whatever its servers call it. */
export interface CarrierBrand {
  label: string;
}

const carrierLabels = new Map([
  ["interrapidisimo", "Interrapidisimo"],
  ["coordinadora", "Coordinadora"],
  ["tcc", "TCC"],
  ["servientrega", "Servientrega"],
  ["envia", "Envia"],
  ["enviamensajeria", "Envia"],
]);

export function getCarrierBrand(carrierName: string): CarrierBrand {
  return { label: carrierLabels.get(toCompactKey(carrierName)) ?? (carrierName || "99Envios") };
}

/** None while no carrier is chosen. */
export function getQuoteCarrierBrand(quote: unknown): CarrierBrand | null {
  const name = getQuoteCarrierName(quote);
  return name ? getCarrierBrand(name) : null;
}
