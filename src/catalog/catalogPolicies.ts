import { toFields } from "../core/rules/cloudValues";
import { DARK_INK, normalizeHexColor } from "../core/rules/colours";
import { normalizeRichTextFontSize, resolveFontStack } from "../core/rules/richText/fonts";
import { hasRichTextContent, sanitizeRichTextHtml } from "../core/rules/richText/sanitizeRichText";
import { firstText, sanitizePlainText } from "../core/rules/text";

/** The store's page about warranty and returns. */
export interface CatalogPolicies {
  enabled: boolean;
  title: string;
  contentHtml: string;
  /** The font of the page. Like the size, it is empty if the stored value isn't offered. */
  fontFamily: string;
  fontSize: string;
  textColor: string;
  backgroundColor: string;
}

const DEFAULT_TITLE = "Políticas de garantía y devolución";
export const MAX_POLICIES_TITLE_LENGTH = 80;
/** The longest HTML text of the policies. With a longer one, the catalog can't be published. */
export const MAX_POLICIES_CONTENT_LENGTH = 30_000;

/** Reads the policies from their own record, or from that of a store or a catalog. */
export function normalizeCatalogPolicies(source: unknown): CatalogPolicies {
  const { enabled, title, contentHtml, html, content, fontFamily, fontSize, textColor, backgroundColor } =
    findPolicies(source);
  return {
    enabled: Boolean(enabled),
    title: normalizePoliciesTitle(title),
    contentHtml: sanitizeRichTextHtml(firstText(contentHtml, html, content)),
    fontFamily: resolveFontStack(fontFamily || "Inter"),
    fontSize: normalizeRichTextFontSize(fontSize || "16px"),
    textColor: normalizeHexColor(textColor) || DARK_INK,
    backgroundColor: normalizeHexColor(backgroundColor) || "#ffffff",
  };
}

export function normalizePoliciesTitle(title: unknown): string {
  return sanitizePlainText(title, MAX_POLICIES_TITLE_LENGTH) || DEFAULT_TITLE;
}

export function hasVisibleCatalogPolicies({ enabled, contentHtml }: CatalogPolicies): boolean {
  return enabled && hasRichTextContent(contentHtml);
}

function findPolicies(source: unknown) {
  const fields = toFields(source);
  if ("enabled" in fields || "contentHtml" in fields) return fields;
  return toFields(fields.catalogPolicies ?? toFields(fields.settings).catalogPolicies);
}
