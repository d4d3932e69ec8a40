import { fingerprintPayload } from "../../src/core/rules/fingerprint";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";

/** The same for the same goods at the same discount, in whatever order they stand. */
export function describeCart(order: PlainRecord): string {
  const lines = readRecords(order, "items").map(({ productId, variantId, addonIds, quantity, catalogMode }) => {
    const addons = Array.isArray(addonIds) ? addonIds.toSorted() : [];
    return JSON.stringify([productId, variantId || "", addons, quantity, catalogMode]);
  });
  const promotion = [readText(order, "promotionCode"), readText(order, "promotionCampaignId")];
  return fingerprintPayload({ lines: lines.sort(), promotion }, "cart");
}
