/*
 * Recognizes the address at which a store arrives back from Mercado Pago, and words the outcome
 * for it. Any other address gives null.
 */
import { hostingDomain, productDomain } from "../../core/settings/deploymentSettings";
import { parseAddress } from "../../core/settings/storeAddresses";

/** How a store comes back from Mercado Pago, where it was to let Quorvi take payments. */
export interface MercadoPagoReturn {
  status: "success" | "error";
  /** The same for the same return, however often it arrives. */
  completionKey: string;
}

export function parseMercadoPagoOAuthReturn(address: string): MercadoPagoReturn | null {
  const url = parseAddress(address);
  // Compares the whole host, so a subdomain or an added port doesn't match. An address that yields
  // no url fails here too.
  const isOurs = url?.protocol === "https:" && [hostingDomain, productDomain].includes(url.host);
  if (!isOurs || url.pathname !== "/integrations/mercadopago/complete") return null;
  // Stripping everything but letters, digits, underscores and hyphens also removes colons, so the
  // key always has exactly three parts.
  const read = (name: string, limit: number) =>
    (url.searchParams.get(name) ?? "").replace(/[^\w-]/g, "").slice(0, limit);
  // A missing or unknown oauth value counts as an error.
  const status = url.searchParams.get("oauth") === "success" ? "success" : "error";
  const completionKey = [status, read("attempt", 120) || "without-attempt", read("reason", 80) || "none"].join(":");
  return { status, completionKey };
}

export function getCatalogPaymentReturnMessage(restaurantMode: boolean, status: MercadoPagoReturn["status"]): string {
  if (status === "error") {
    return "Mercado Pago no completo la vinculacion. Puedes intentarlo otra vez desde Metodos de pago.";
  }
  const place = restaurantMode ? "este restaurante" : "esta tienda";
  return `Mercado Pago quedo vinculado a ${place}. La pasarela permanece inactiva hasta que la habilites.`;
}
