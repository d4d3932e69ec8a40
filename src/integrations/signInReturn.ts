import { toText } from "../core/rules/text";
import { hostingDomain, localMarketplaceUrl } from "../core/settings/deploymentSettings";
import { parseAddress } from "../core/settings/storeAddresses";

/** How somebody comes back from a site where they were to allow Quorvi something for their store. */
export interface IntegrationReturn {
  status: "success" | "error";
  /** What the cloud called the connection when it began. */
  attemptId: string;
  reason: string;
  /** The same for the same return, however often it arrives. */
  completionKey: string;
  /** The page that it leads to. */
  internalUrl: string;
}

export const parseMercadoPagoOAuthReturn = createParser("/integrations/mercadopago/complete", "pagos");
export const parseMercadoLibreOAuthReturn = createParser("/integrations/mercadolibre/complete", "marketplaces");

/** The parser gives null for any other address, and for what is none. */
function createParser(path: string, section: string): (address: unknown) => IntegrationReturn | null {
  return (address) => {
    const url = parseAddress(toText(address));
    if (!url || !isOwnSite(url) || url.pathname !== path) return null;
    const read = (name: string, limit: number) =>
      (url.searchParams.get(name) ?? "").replace(/[^\w-]/g, "").slice(0, limit);
    const status = url.searchParams.get("oauth") === "success" ? "success" : "error";
    const attemptId = read("attempt", 120);
    const reason = read("reason", 80);
    return {
      status,
      attemptId,
      reason,
      completionKey: [status, attemptId || "without-attempt", reason || "none"].join(":"),
      internalUrl: `${url.origin}/?open=admin&section=${section}`,
    };
  };
}

/** Where the cloud sends people back to. From the marketplace that development plays they return to the page they came from. */
function isOwnSite({ protocol, host, origin }: URL): boolean {
  if (protocol === "https:") return host === hostingDomain;
  return localMarketplaceUrl !== "" && origin === globalThis.location?.origin;
}
