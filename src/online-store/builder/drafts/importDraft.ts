/*
 * Turns pasted text into a design for the builder, or into a Spanish error text that says why it
 * can't. The checks go from the text itself to its contents: emptiness, size, JSON, format,
 * version, keys and the presence of a document, and the first that fails ends the import. What
 * passes is normalized against the given config and store, marked as a draft and returned with its
 * summary. Nothing is stored here, so the caller decides what happens with the answer.
 */
import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { getUtf8ByteLength } from "../../../core/rules/recordSize";
import { toText } from "../../../core/rules/text";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { type PremiumBuilderDraftSummary, summarizePremiumBuilderDraft } from "./draftSummary";
import { hasForbiddenDraftKeys, MAX_DRAFT_BYTES, PREMIUM_BUILDER_DRAFT_FORMAT } from "./portableDraft";

export type PremiumDraftImport =
  { ok: true; builder: PremiumBuilder; summary: PremiumBuilderDraftSummary } | { ok: false; error: string };

export const DRAFT_TOO_LARGE = "El borrador es demasiado grande para importar de forma segura.";
const NO_DRAFT = "Este archivo no parece ser un borrador portable del builder premium.";

/**
 * Reads a design that the owner has pasted. If something is wrong with it, an error text is returned and nothing
 * changes.
 */
export function importPremiumBuilderDraft(
  pasted: unknown,
  config: PremiumStoreConfig,
  store: Fields,
): PremiumDraftImport {
  const text = toText(pasted).trim();
  if (!text) return refuse("Pega un borrador JSON exportado desde Quorvi.");
  // The size is checked before parsing, so that a huge text never reaches `JSON.parse`. Exactly
  // `MAX_DRAFT_BYTES` still passes.
  if (getUtf8ByteLength(text) > MAX_DRAFT_BYTES) return refuse(DRAFT_TOO_LARGE);
  const file = parse(text);
  if (file === undefined) {
    return refuse("El JSON no se pudo leer. Revisa que este completo y sin cambios manuales peligrosos.");
  }
  if (!isRecord(file) || file.format !== PREMIUM_BUILDER_DRAFT_FORMAT) return refuse(NO_DRAFT);
  if (toText(file.version).trim() === "" || Number(toText(file.version)) !== 1) {
    return refuse("La version del borrador no es compatible con este builder.");
  }
  // Only the top-level keys of the file and of its builder count: `products` directly in `builder`
  // is refused, while `items` inside `builder.theme` passes.
  if (hasForbiddenDraftKeys(file) || hasForbiddenDraftKeys(file.builder)) {
    return refuse("El borrador incluye datos que no pertenecen al builder visual.");
  }
  // A draft without a document is refused: otherwise the pages that every store begins with would replace the owner's.
  if (!isRecord(file.builder)) return refuse(NO_DRAFT);
  const document = normalizePremiumBuilder(file.builder, config, store);
  // This comes after normalizing, so a file that claims to be published still arrives as a draft.
  const publish = { ...document.publish, status: "draft" as const, draftUpdatedAt: new Date().toISOString() };
  const builder = { ...document, publish };
  return { ok: true, builder, summary: summarizePremiumBuilderDraft(builder, config, store) };
}

const refuse = (error: string): PremiumDraftImport => ({ ok: false, error });

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // JSON has no `undefined`, so this can't be confused with a parsed value. The text `null`
    // gives null and is refused by the format check.
    return undefined;
  }
}
