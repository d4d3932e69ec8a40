import type { Fields } from "../core/rules/cloudValues";
import { firstText, sanitizePlainText, toLowerText, toText } from "../core/rules/text";
import { hostingDomain } from "../core/settings/deploymentSettings";

const VERIFICATION_STATUSES = ["not_configured", "requested", "pending_dns", "connected", "error"];

/** An address of the store's own. It leads there once Quorvi's people have seen that it is the store's. */
export function readDomain(stored: Fields) {
  const requestedDomain = normalizeCustomDomainName(firstText(stored.requestedDomain, stored.domain));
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
  if (VERIFICATION_STATUSES.includes(status)) return status;
  return requestedDomain ? "pending_dns" : "not_configured";
}

/** "HTTPS://Www.LaEsquina.co/inicio" is "www.laesquina.co". Empty for what can't be a domain. */
function normalizeCustomDomainName(text: string): string {
  const host = toLowerText(text)
    .trim()
    .replace(/^https?:\/\//, "")
    .replace(/\/.*/s, "")
    .replace(/[^a-z\d.-]/g, "")
    .replace(/\.+/g, ".")
    .replace(/^-+|-+$/g, "")
    .slice(0, 120);
  return /^[^.].*\..*[^.]$/.test(host) ? host : "";
}
