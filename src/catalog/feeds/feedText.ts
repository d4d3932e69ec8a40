import { sanitizeMultilineText, toText } from "../../core/rules/text";

/** The longest description that the networks accept. */
export const LONGEST_DESCRIPTION = 9_999;

const WRITTEN_SIGNS: Record<string, string> = {
  nbsp: " ",
  "#160": " ",
  amp: "&",
  quot: '"',
  "#39": "'",
  apos: "'",
  lt: "<",
  gt: ">",
};

/** Converts a text for a feed. Line breaks and lists are kept, and all other markup is removed. */
export function cleanFeedText(text: unknown, maxLength: number): string {
  const plain = toText(text)
    .replace(/<(script|style)\b[^>]*>.*?<\/\1\s*>/gis, " ")
    .replace(/<br\b[^>]*>/gi, "\n")
    .replace(/<li\b[^>]*>/gi, "\n- ")
    .replace(/<\/(p|div|li|ul|ol|h[1-6]|section|article)\s*>/gi, "\n")
    .replace(/<\/?[a-z!][^>]*>/gi, " ")
    .replace(
      /&(nbsp|#160|amp|quot|#39|apos|lt|gt);/gi,
      (sign, name: string) => WRITTEN_SIGNS[name.toLowerCase()] ?? sign,
    );
  return sanitizeMultilineText(plain, maxLength);
}
