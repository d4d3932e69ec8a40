import { asArray, sanitizePlainText } from "../../core/rules/text";
import type { RestaurantServiceMode } from "./operatingModel";

const SERVICE_MODES: readonly RestaurantServiceMode[] = ["table", "pickup", "delivery"];

/** How guests get what they order. A restaurant that never chose serves tables and delivers. */
export function readServiceModes(stored: unknown): RestaurantServiceMode[] {
  const chosen = asArray(stored).map((mode) => sanitizePlainText(mode, 30).toLowerCase());
  if (chosen.length === 0) return ["table", "delivery"];
  return [...new Set(chosen)].flatMap((mode) => SERVICE_MODES.find((known) => known === mode) ?? []);
}
