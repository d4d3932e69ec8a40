import { toText } from "../../core/rules/text";

/** An id as it may stand in a key, and in what a device keeps. */
export function sanitizeRestaurantId(value: unknown, maxLength = 160): string {
  return toText(value)
    .trim()
    .replace(/[^A-Za-z0-9_-]/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, maxLength);
}
