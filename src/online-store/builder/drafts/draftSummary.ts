import type { Fields } from "../../../core/rules/cloudValues";
import { firstText, sanitizePlainText } from "../../../core/rules/text";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { getPremiumBuilderPage } from "../../../store-design/documentPages";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../../store-design/storeConfig";

/** What the owner recognises a draft by. It is only shown: nothing relies on its values. */
export interface PremiumDraftSummary {
  brandName: string;
  pageCount: number;
  sectionCount: number;
  visibleSectionCount: number;
  activePageId: string;
  publishStatus: string;
  deviceMode: string;
}

export interface PremiumBuilderDraftSummary extends PremiumDraftSummary {
  homeSectionCount: number;
}

/** Summarises a document that is exported. It always counts as a draft. */
export function summarizePremiumBuilderDraft(
  builder: PremiumBuilder,
  config: PremiumStoreConfig,
  store: Fields,
): PremiumBuilderDraftSummary {
  const { brandName, pageCount, sectionCount, ...rest } = summarize(builder, config, store);
  const homeSectionCount = getPremiumBuilderPage(builder, "home").sectionIds.length;
  return { brandName, pageCount, sectionCount, homeSectionCount, ...rest, publishStatus: "draft" };
}

/** Summarises a whole configuration. If it has no pages, those that the designer would begin with are counted. */
export function summarizePremiumRestoreSnapshot(snapshot: unknown, store: Fields): PremiumDraftSummary {
  const config = normalizePremiumStoreConfig(snapshot, store);
  return summarize(normalizePremiumBuilder(config.builder, config, store), config, store);
}

function summarize(builder: PremiumBuilder, { brand }: PremiumStoreConfig, store: Fields): PremiumDraftSummary {
  const sections = Object.values(builder.sections);
  return {
    brandName: sanitizePlainText(firstText(brand.name, store.name, store.storeName, "Tienda premium"), 80),
    pageCount: builder.pages.length,
    sectionCount: sections.length,
    visibleSectionCount: sections.filter(({ visible }) => visible).length,
    activePageId: sanitizePlainText(builder.activePageId, 40) || "home",
    publishStatus: builder.publish.status,
    deviceMode: builder.deviceMode,
  };
}
