import { getCloudTime } from "../../core/backend/cloudTime";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** The order of the turns is that of their times, also when a device whose clock is behind takes over from another. */
export const getTimeAfter = (ms: number) => new Date(Math.max(Date.parse(getCloudTime()), ms + 1)).toISOString();

/**
 * A text about a failure. Errors with a code were written for programmers, in English, and are replaced by our own
 * text.
 */
export function explainRegisterError(error: unknown, fallback: string): string {
  const { code, message } = toFields(error);
  if (message === "authorization-already-used") return "Esta autorización ya se usó. Solicita otra para esta base.";
  return (!code && toText(message)) || fallback;
}
