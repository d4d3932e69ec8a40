import { toText } from "../core/rules/text";
import { hostingDomain, localMarketplaceUrl } from "../core/settings/deploymentSettings";
import { parseAddress } from "../core/settings/storeAddresses";

/** The result when somebody returns from another site, where they were asked to give Quorvi access for their store. */
export interface IntegrationReturn {
  status: "success" | "error";
  /** The id that the cloud gave to the attempt when it began. */
  attemptId: string;
  reason: string;
  /** Identifies the return. It stays the same however often the return arrives. */
  completionKey: string;
  /** The address of the page to open. */
  internalUrl: string;
}

/**
 * The reason in a return that has brought a permission. It counts once the page has confirmed that whoever asked for it
 * came back. An older page, which can't, takes it for an error.
 */
export const UNCONFIRMED = "unconfirmed";

export const parseMercadoPagoOAuthReturn = createParser("/integrations/mercadopago/complete", "pagos");
export const parseMercadoLibreOAuthReturn = createParser("/integrations/mercadolibre/complete", "marketplaces");

/** Returns a parser for such addresses. It returns null for any other text. */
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

/**
 * Returns true for the address to which the cloud sends people back. During development, the simulated marketplace
 * returns to the page from which they came.
 */
function isOwnSite({ protocol, host, origin }: URL): boolean {
  if (protocol === "https:") return host === hostingDomain;
  return localMarketplaceUrl !== "" && origin === globalThis.location?.origin;
}
