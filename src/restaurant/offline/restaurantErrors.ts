import { toFields } from "../../core/rules/cloudValues";
import { firstText, sanitizePlainText } from "../../core/rules/text";
import { isRefusalCode } from "../../core/runtime/networkErrors";

const LOST_CODES = ["unavailable", "deadline-exceeded", "internal", "resource-exhausted", "network-request-failed"];
const LOST_WORDS = ["network", "internet", "offline", "conexion", "conexión", "timeout", "tiempo de espera"];

/** The cloud's word for what went wrong: an error's own, or that of its details. */
export function getRestaurantErrorCode(error: unknown): string {
  const { code, details } = toFields(error);
  return sanitizePlainText(firstText(code, toFields(details).code), 120);
}

/**
 * Whether the cloud may never have heard of it: then the work goes on here, and it is told later. What a refusal says isn't
 * looked at, since it names dishes and guests.
 */
export function isRetryableNetworkError(error: unknown): boolean {
  if (isRestaurantConflictError(error)) return false;
  const code = getRestaurantErrorCode(error).toLowerCase();
  const message = sanitizePlainText(toFields(error).message, 240).toLowerCase();
  return LOST_CODES.some((word) => code.includes(word)) || LOST_WORDS.some((word) => message.includes(word));
}

/** The cloud has looked at it and said no: it would say so again. */
export const isRestaurantConflictError = (error: unknown): boolean => isRefusalCode(getRestaurantErrorCode(error));
