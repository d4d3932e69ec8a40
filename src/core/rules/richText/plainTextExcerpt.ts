import { sanitizePlainText } from "../text";
import { sanitizeAllowedHtml } from "./sanitizeRichText";

const WRITTEN_SIGNS: Record<string, string> = { "&lt;": "<", "&gt;": ">", "&quot;": '"', "&nbsp;": " ", "&amp;": "&" };

/** What stands in a rich text, for search engines and previews. Tags that somebody wrote as text are none of it. */
export function toPlainTextExcerpt(text: unknown, maxLength: number): string {
  const words = sanitizeAllowedHtml(text)
    .replace(/<[^>]*>|&lt;(?:(?!&gt;).)*&gt;/gs, " ")
    .replace(/&(lt|gt|quot|nbsp|amp);/g, (sign) => WRITTEN_SIGNS[sign] ?? sign);
  return sanitizePlainText(words, maxLength);
}
