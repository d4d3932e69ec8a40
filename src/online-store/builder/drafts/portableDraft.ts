import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { getUtf8ByteLength } from "../../../core/rules/recordSize";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { toPortableBuilderTheme } from "../../../store-design/builderTheme";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { type PremiumBuilderDraftSummary, summarizePremiumBuilderDraft } from "./draftSummary";

/** A store's pages as a file that the owner can take to another device or account. */
interface PremiumBuilderDraftFile {
  format: typeof PREMIUM_BUILDER_DRAFT_FORMAT;
  version: 1;
  exportedAt: string;
  summary: PremiumBuilderDraftSummary;
  builder: Omit<PremiumBuilder, "theme"> & { theme: ReturnType<typeof toPortableBuilderTheme> };
}

export const PREMIUM_BUILDER_DRAFT_FORMAT = "quorvi_premium_builder_draft";
/** The greatest length of the text in UTF-8. Longer ones aren't imported. */
export const MAX_DRAFT_BYTES = 512 * 1_024;

/** A design never contains products, people or secrets. */
const PREMIUM_BUILDER_DRAFT_FORBIDDEN_KEYS: ReadonlySet<string> = new Set([
  ...["products", "items", "orders", "clients", "customers"],
  ...["tokens", "secrets", "audit", "authorizationLogs"],
]);

export const hasForbiddenDraftKeys = (value: unknown): boolean =>
  isRecord(value) && Object.keys(value).some((key) => PREMIUM_BUILDER_DRAFT_FORBIDDEN_KEYS.has(key));

interface ExportOptions {
  exportedAt?: string;
}

export function buildPremiumBuilderDraftFile(
  document: PremiumBuilder,
  config: PremiumStoreConfig,
  store: Fields,
  options: ExportOptions = {},
): PremiumBuilderDraftFile {
  const builder = normalizePremiumBuilder(document, config, store);
  const exportedAt = new Date(Date.parse(options.exportedAt ?? "") || Date.now()).toISOString();
  const { publish } = builder;
  return {
    format: PREMIUM_BUILDER_DRAFT_FORMAT,
    version: 1,
    exportedAt,
    summary: summarizePremiumBuilderDraft(builder, config, store),
    builder: {
      ...builder,
      theme: toPortableBuilderTheme(builder.theme),
      publish: { ...publish, status: "draft", draftUpdatedAt: publish.draftUpdatedAt || exportedAt },
    },
  };
}

/**
 * Writes the file with indentation, which is easier to read, or without it when it would be too long to be imported.
 */
export function serializePremiumBuilderDraftFile(
  document: PremiumBuilder,
  config: PremiumStoreConfig,
  store: Fields,
  options?: ExportOptions,
): string {
  const file = buildPremiumBuilderDraftFile(document, config, store, options);
  const text = JSON.stringify(file, null, 2);
  return getUtf8ByteLength(text) > MAX_DRAFT_BYTES ? JSON.stringify(file) : text;
}
