import { fingerprintPayload } from "../../src/core/rules/fingerprint";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";

/** Returns the same text for the same goods with the same discount, in whatever order the goods are listed. */
export function describeCart(order: PlainRecord): string {
  const lines = readRecords(order, "items").map(({ productId, variantId, addonIds, quantity, catalogMode }) => {
    const addons = Array.isArray(addonIds) ? addonIds.toSorted() : [];
    return JSON.stringify([productId, variantId || "", addons, quantity, catalogMode]);
  });
  const promotion = [readText(order, "promotionCode"), readText(order, "promotionCampaignId")];
  return fingerprintPayload({ lines: lines.sort(), promotion }, "cart");
}
