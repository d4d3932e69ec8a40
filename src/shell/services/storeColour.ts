import { normalizeHexColor } from "../../core/rules/colours";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/** Each device shows a store in a colour of its own: who has two counters tells them apart by it. */
const KEY = "quorvi-local-store-primary-color-";
const BLACK = "#000000";

export function readLocalPrimaryColor(uid: string, storeId: string, fallback: unknown = BLACK): string {
  const stored = storeId && normalizeHexColor(readStored(KEY + storeId));
  if (stored) return stored;
  // Earlier versions kept one for each person.
  const earlier = storeId && uid && normalizeHexColor(readStored(`${KEY}${uid}-${storeId}`));
  return earlier ? saveLocalPrimaryColor(storeId, earlier) : normalizeHexColor(fallback) || BLACK;
}

export function saveLocalPrimaryColor(storeId: string, value: unknown): string {
  const color = normalizeHexColor(value) || BLACK;
  if (storeId) writeStored(KEY + storeId, color);
  return color;
}

const LEAST_DIFFERENCE = 48;

/** A black button on black, or a white one on white: nobody would find it. Of 255, one part has to differ by this much. */
export function isLostOnGround(hexColor: string, isDarkGround: boolean): boolean {
  const ground = isDarkGround ? 0 : 255;
  const parts = [1, 3, 5].map((start) => Number.parseInt(hexColor.slice(start, start + 2), 16));
  return parts.every((part) => Math.abs(part - ground) < LEAST_DIFFERENCE);
}
