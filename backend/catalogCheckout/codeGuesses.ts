import { normalizePromotionCode, readStorePromotions } from "../../src/pos/promotions/promotionCampaigns";
import { countAttempt, requireAttemptsLeft } from "../deviceAccess/attempts";
import type { PlainRecord } from "../firestore/values";
import { type CallableFunction, type FunctionCall, runFunction, type SteppedFunction } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import { toStoreKey } from "../storePlace";
import type { OrderKey } from "./orderKeys";

/**
 * The most wrong discount codes in ten minutes from one network in one catalog. Buyers' pages only send codes that
 * their catalog has, so a wrong one comes from an older page, or from somebody who guesses.
 */
const MOST_WRONG_CODES = 20;

/**
 * Counts the wrong codes that a function gets. After too many it takes none, since the right one would stand out. A
 * function that takes orders names the key by which it knows an order again: what the store has taken with its code is
 * no guess, so its buyer gets the answer that was lost, whoever guesses in the same network.
 */
export function countingWrongCodes(
  run: CallableFunction | SteppedFunction,
  openKey?: (call: FunctionCall, request: PlainRecord) => OrderKey,
): SteppedFunction {
  return {
    async inSteps(request, step) {
      const code = normalizePromotionCode(request.promotionCode);
      if (code) await step((call) => openKey?.(call, request).find() ?? countCode(call, request, code));
      return runFunction(run, request, step);
    },
  };
}

function countCode(call: FunctionCall, request: PlainRecord, code: string): void {
  const place = findCatalogStore(call, readText(request, "catalogId"));
  const store = call.accountDocuments(place.ownerUid).get("stores", place.storeId) ?? {};
  const isRight = readStorePromotions(store).promotionCampaigns.some((campaign) => campaign.code === code);
  const limit = isRight ? requireAttemptsLeft : countAttempt;
  limit(call.draft, `promotion-code/${toStoreKey(place)}/${call.callerNetwork}`, MOST_WRONG_CODES);
}
