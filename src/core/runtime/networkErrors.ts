import { toFields } from "../rules/cloudValues";
import { toLowerText } from "../rules/text";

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

const REFUSALS = [
  "aborted",
  "failed-precondition",
  "permission-denied",
  "not-found",
  "already-exists",
  "invalid-argument",
];

/** Whether the cloud has looked at something and said no: it would say so again. */
export function isRefusalCode(code: unknown): boolean {
  const text = toLowerText(code);
  return REFUSALS.some((refusal) => text.includes(refusal));
}

/**
 * Whether a failure is the connection's: then the work goes on with what the device holds. A refusal names dishes, goods and
 * guests, and "Hora de internet" says nothing of the connection: there, only the codes count.
 */
export function isNetworkError(error: unknown): boolean {
  const { code, name, message, details } = toFields(error);
  const { code: detailCode, message: detailMessage } = toFields(details);
  const words = isRefusalCode(code) ? [] : [name, message, detailMessage];
  const text = [code, detailCode, ...words].filter(Boolean).join(" ").toLowerCase();
  return NETWORK_SIGNS.some((sign) => text.includes(sign)) || /\b(offline|network|internet|timeout)\b/.test(text);
}
