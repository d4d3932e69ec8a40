import { toCompactKey, toFields } from "../core/rules/cloudValues";
import { sanitizeImageSource } from "../core/rules/safeAddresses";
import { firstText } from "../core/rules/text";
import { carrierLogosUrl } from "../core/settings/deploymentSettings";
import { getQuoteCarrierName } from "../sales/parcel/carrierNames";

/** A carrier's name and logo for people, whatever its servers call it. */
export interface CarrierBrand {
  /** The names by which the carrier is recognised. */
  keys: readonly string[];
  label: string;
  /** The address of the logo. When it is empty, the initials are shown. */
  logoUrl: string;
  accent: string;
}

export const carrierBrands: readonly CarrierBrand[] = [
  nameBrand("Interrapidisimo", "#f26a21", ["interrapidisimo"]),
  nameBrand("Coordinadora", "#0f7cc1", ["coordinadora"]),
  nameBrand("TCC", "#e0312c", ["tcc"]),
  nameBrand("Servientrega", "#0cae59", ["servientrega"]),
  nameBrand("Envia", "#ef3f23", ["envia", "enviamensajeria"]),
];

function nameBrand(label: string, accent: string, keys: [string, ...string[]]): CarrierBrand {
  return { keys, label, accent, logoUrl: carrierLogosUrl && `${carrierLogosUrl}/${keys[0]}.png` };
}

export function getCarrierBrand(carrierName: string): CarrierBrand {
  const key = toCompactKey(carrierName);
  const known = carrierBrands.find(({ keys }) => keys.includes(key));
  return known ?? { keys: [key], label: carrierName || "99Envios", logoUrl: "", accent: "#111827" };
}

/** Returns null when no carrier is chosen. */
export function getQuoteCarrierBrand(quote: unknown): CarrierBrand | null {
  const name = getQuoteCarrierName(quote);
  if (!name) return null;
  const brand = getCarrierBrand(name);
  const { carrierLogoUrl, logoUrl } = toFields(quote);
  return { ...brand, logoUrl: sanitizeImageSource(firstText(carrierLogoUrl, logoUrl, brand.logoUrl)) };
}
