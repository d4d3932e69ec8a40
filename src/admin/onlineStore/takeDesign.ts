import type { StoreRecord } from "../../core/rules/accountRecords";
import { hasSameContent } from "../../core/rules/fingerprint";
import { getUtf8ByteLength, MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { toText } from "../../core/rules/text";
import { isSameDesign } from "../../online-store/builder/drafts/sameDesign";
import { clonePremiumJson } from "../../store-design/documentText";
import { keepPublicPremiumDesign } from "../../store-design/editing/publicDesign";
import { dropUnlistedPremiumSections } from "../../store-design/editing/sections";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../store-design/storeConfig";
import { type StoreSettingsForm, writeStoreSettings } from "../settings/storeSettingsForm";

/** The store as it will be once its settings are saved. */
export const readComingStore = (form: StoreSettingsForm, store: StoreRecord): StoreRecord => ({
  ...store,
  ...writeStoreSettings(form, store),
});

/** The design to go on with: the form's, saved or not. What buyers see meanwhile is none of the designer's business. */
export function readDesign(comingStore: StoreRecord): PremiumStoreConfig {
  const { publishedDesign, ...config } = clonePremiumJson(comingStore.premiumStoreConfig);
  return normalizePremiumStoreConfig(config, comingStore);
}

/** What somebody has saved in another window or on another device since the designer was opened here. */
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
  /** None where the design is as it was. */
  changes: Partial<DesignChanges>;
  /** By how many hundredths the store's record is larger than the cloud takes it; 0 for one that fits. */
  excessPercent: number;
}

/** What a design from the designer changes in the form, and whether the store's record has room for it. */
export function takeDesign(design: PremiumStoreConfig, form: StoreSettingsForm, store: StoreRecord): TakenDesign {
  if (hasSameContent(design, readDesign(readComingStore(form, store)))) return { changes: {}, excessPercent: 0 };
  const premiumStoreConfig = keepPublicPremiumDesign(design, form.premiumStoreConfig, store);
  const changes: DesignChanges = { premiumStoreConfig, premiumStoreEnabled: design.enabled };
  const { publishedDesign, ...draft } = premiumStoreConfig;
  const comingStore = readComingStore({ ...form, premiumStoreConfig: draft }, store);
  // Written as JSON once more, a text would seem longer than it is.
  const bytes = measureRecordBytes(comingStore) + getUtf8ByteLength(toText(publishedDesign));
  const excessPercent = Math.max(0, Math.ceil((bytes / MAX_RECORD_BYTES - 1) * 100));
  return { changes, excessPercent };
}

/** Without what the owner has taken off all pages; the same where there is nothing of it. */
export function slimDesign(design: PremiumStoreConfig): { design: PremiumStoreConfig; removedCount: number } {
  if (!design.builder) return { design, removedCount: 0 };
  const builder = dropUnlistedPremiumSections(design.builder);
  const count = ({ sections }: typeof builder) => Object.keys(sections).length;
  return { design: { ...design, builder }, removedCount: count(design.builder) - count(builder) };
}
