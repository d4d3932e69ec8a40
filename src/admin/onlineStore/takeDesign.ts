import type { StoreRecord } from "../../core/rules/accountRecords";
import { getUtf8ByteLength, MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { toText } from "../../core/rules/text";
import { isSameDesign, isSameDraft } from "../../online-store/builder/drafts/sameDesign";
import { clonePremiumJson } from "../../store-design/documentText";
import { keepPublicPremiumDesign } from "../../store-design/editing/publicDesign";
import { dropUnlistedPremiumSections } from "../../store-design/editing/sections";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../store-design/storeConfig";
import { type StoreSettingsForm, writeStoreSettings } from "../settings/storeSettingsForm";

/** Returns the store as it will be once its settings are saved. */
export const readComingStore = (form: StoreSettingsForm, store: StoreRecord): StoreRecord => ({
  ...store,
  ...writeStoreSettings(form, store),
});

/** Returns the design to edit, which is the one in the form, saved or not. The published design is left out. */
export function readDesign(comingStore: StoreRecord): PremiumStoreConfig {
  const { publishedDesign, ...config } = clonePremiumJson(comingStore.premiumStoreConfig);
  return normalizePremiumStoreConfig(config, comingStore);
}

/**
 * Returns the design that was saved in another window or on another device since the designer was opened here, or
 * undefined.
 */
export function findOtherDesign(
  design: PremiumStoreConfig,
  opened: PremiumStoreConfig,
  comingStore: StoreRecord,
): PremiumStoreConfig | undefined {
  const latest = readDesign(comingStore);
  return isSameDesign(latest, opened) || isSameDesign(latest, design) ? undefined : latest;
}

type DesignChanges = Pick<StoreSettingsForm, "premiumStoreConfig" | "premiumStoreEnabled">;

interface TakenDesign {
  /** The changed fields. Empty when the design is unchanged. */
  changes: Partial<DesignChanges>;
  /** The percentage by which the store's record exceeds the cloud's limit. 0 when it fits. */
  excessPercent: number;
}

/**
 * Returns the changes that a finished design makes in the form, and checks whether the store's record stays small
 * enough.
 */
export function takeDesign(design: PremiumStoreConfig, form: StoreSettingsForm, store: StoreRecord): TakenDesign {
  if (isSameDraft(design, readDesign(readComingStore(form, store)))) return { changes: {}, excessPercent: 0 };
  const premiumStoreConfig = keepPublicPremiumDesign(design, form.premiumStoreConfig, store);
  const changes: DesignChanges = { premiumStoreConfig, premiumStoreEnabled: design.enabled };
  const { publishedDesign, ...draft } = premiumStoreConfig;
  const comingStore = readComingStore({ ...form, premiumStoreConfig: draft }, store);
  // The published design is measured separately. It is a text already, and writing it as JSON again would make it seem
  // longer.
  const bytes = measureRecordBytes(comingStore) + getUtf8ByteLength(toText(publishedDesign));
  const excessPercent = Math.max(0, Math.ceil((bytes / MAX_RECORD_BYTES - 1) * 100));
  return { changes, excessPercent };
}

/** Removes the sections that the owner has taken off all pages, and returns how many there were. */
export function slimDesign(design: PremiumStoreConfig): { design: PremiumStoreConfig; removedCount: number } {
  if (!design.builder) return { design, removedCount: 0 };
  const builder = dropUnlistedPremiumSections(design.builder);
  const count = ({ sections }: typeof builder) => Object.keys(sections).length;
  return { design: { ...design, builder }, removedCount: count(design.builder) - count(builder) };
}
