import { toFields } from "../rules/cloudValues";

const NETWORK_SIGNS = [
  "unavailable",
  "deadline-exceeded",
  "network-request-failed",
  "network error",
  "failed to fetch",
  "client is offline",
  "internet disconnected",
  "conexion",
  "conexión",
  "tiempo de espera",
];

/** Whether a failure is the connection's: then the work goes on with what the device holds. */
export function isNetworkError(error: unknown): boolean {
  const { code, name, message, details } = toFields(error);
  const { code: detailCode, message: detailMessage } = toFields(details);
  const text = [code, name, message, detailCode, detailMessage].filter(Boolean).join(" ").toLowerCase();
  return NETWORK_SIGNS.some((sign) => text.includes(sign)) || /\b(offline|network|internet|timeout)\b/.test(text);
}
