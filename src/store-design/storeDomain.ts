/*
 * Reads the settings of a store's own domain and derives its state from two facts: whether a
 * usable domain name is left after cleaning, and whether it is verified. The name is cleaned first
 * because the mode, the status and the enabled flag depend on it.
 */
import type { Fields } from "../core/rules/cloudValues";
import { firstText, sanitizePlainText, toLowerText, toText } from "../core/rules/text";
import { hostingDomain } from "../core/settings/deploymentSettings";

const VERIFICATION_STATUSES = ["not_configured", "requested", "pending_dns", "connected", "error"];

/** Reads the store's own domain. It only leads to the store once Quorvi has verified that it belongs to the shop. */
export function readDomain(stored: Fields) {
  const requestedDomain = normalizeCustomDomainName(firstText(stored.requestedDomain, stored.domain));
  // Without a usable name the stored flag is ignored. The canonical address relies on this, as it
  // puts the name of a verified domain straight into a link.
  const verified = Boolean(stored.verified) && requestedDomain !== "";
  const dnsTarget = sanitizePlainText(stored.dnsTarget, 120) || hostingDomain;
  const verificationInstructions =
    sanitizePlainText(stored.verificationInstructions, 360) ||
    `Crea un registro CNAME hacia ${dnsTarget}. La conexion final requiere revision de Quorvi.`;
  return {
    requestedDomain,
    verified,
    mode: chooseDomainMode(requestedDomain, verified),
    verificationStatus: verified ? "connected" : readVerificationStatus(stored.verificationStatus, requestedDomain),
    dnsTarget,
    verificationInstructions,
    enabled: Boolean(stored.enabled) || requestedDomain !== "",
    lastCheckedAt: toText(stored.lastCheckedAt),
    connectedAt: toText(stored.connectedAt),
    errorMessage: sanitizePlainText(stored.errorMessage, 220),
  };
}

function chooseDomainMode(requestedDomain: string, verified: boolean) {
  if (verified) return "custom_domain_connected";
  return requestedDomain ? "custom_domain_requested" : "quorvi_subdomain";
}

function readVerificationStatus(stored: unknown, requestedDomain: string): string {
  const status = toText(stored);
  // A known status is kept. Otherwise a requested domain counts as "pending_dns", and none as
  // "not_configured".
  if (VERIFICATION_STATUSES.includes(status)) return status;
  return requestedDomain ? "pending_dns" : "not_configured";
}

/** Turns "HTTPS://Www.LaEsquina.co/inicio" into "www.laesquina.co". Returns an empty text for an invalid domain. */
function normalizeCustomDomainName(text: string): string {
  // The protocol has to go before the path is cut, or the cut at the first slash would leave only
  // "https:".
  const host = toLowerText(text)
    .trim()
    .replace(/^https?:\/\//, "")
    .replace(/\/.*/s, "")
    .replace(/[^a-z\d.-]/g, "")
    .replace(/\.+/g, ".")
    .replace(/^-+|-+$/g, "")
    .slice(0, 120);
  // Needs a dot inside the name and none at either end, so "cafeluna" and "cafeluna.co." both give
  // an empty text.
  return /^[^.].*\..*[^.]$/.test(host) ? host : "";
}
