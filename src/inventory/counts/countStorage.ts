import { asArray } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { type InventoryVerificationHistory, trimVerificationHistories } from "./countHistory";
import { type CountingProfile, type InventoryVerificationSession, normalizeVerificationSession } from "./countSession";

const buildKey = (name: string) => (storeId: string) => `${name}:${storeId.trim() || "local"}`;

const getVerificationDraftKey = buildKey("inventoryVerificationDraft");
const getVerificationHistoryKey = buildKey("inventoryVerificationHistory");
export const getVerificationOnboardingKey = buildKey("inventoryVerificationOnboarding");
export const getVerificationOptionsTipKey = buildKey("inventoryVerificationOptionsTip");

/** Loads the store's count in progress, or begins a new one. */
export function loadVerificationSession(
  storeId: string,
  profile: CountingProfile | null,
): InventoryVerificationSession {
  return normalizeVerificationSession(readStoredJson(getVerificationDraftKey(storeId)), { storeId, profile });
}

export function loadVerificationHistories(storeId: string): InventoryVerificationHistory[] {
  const stored = asArray(readStoredJson(getVerificationHistoryKey(storeId))) as InventoryVerificationHistory[];
  return trimVerificationHistories(stored).map((history) => ({ ...history, items: asArray(history.items) }));
}

/** Returns false when the device has no room for it, even without the details of older counts. */
export function saveVerificationSession(session: InventoryVerificationSession): boolean {
  const { storeId } = session;
  const key = getVerificationDraftKey(storeId);
  const draft = JSON.stringify(session);
  if (writeStored(key, draft)) return true;
  let histories: InventoryVerificationHistory[] | undefined = loadVerificationHistories(storeId);
  while (true) {
    histories = dropOldestDetails(histories);
    if (!histories) return false;
    writeStored(getVerificationHistoryKey(storeId), JSON.stringify(histories));
    if (writeStored(key, draft)) return true;
  }
}

/** The rest of the application shares a browser's five million characters, and can't make room for itself. */
const MOST_HISTORY_CHARACTERS = 1_500_000;

export function saveVerificationHistories(
  storeId: string,
  histories: readonly InventoryVerificationHistory[],
): boolean {
  let kept = histories;
  while (true) {
    const text = JSON.stringify(kept);
    const smaller = dropOldestDetails(kept);
    const isShort = text.length <= MOST_HISTORY_CHARACTERS || !smaller;
    if (isShort && writeStored(getVerificationHistoryKey(storeId), text)) return true;
    if (!smaller) return false;
    kept = smaller;
  }
}

/**
 * Removes the items of the oldest closed count that the cloud has, since a device's storage is small. They come back
 * when the counts are opened.
 */
function dropOldestDetails(
  histories: readonly InventoryVerificationHistory[],
): InventoryVerificationHistory[] | undefined {
  const oldest = histories.findLast(({ items, cloudSavedAt }) => items.length > 0 && cloudSavedAt);
  return oldest && histories.map((history) => (history === oldest ? { ...history, items: [] } : history));
}
