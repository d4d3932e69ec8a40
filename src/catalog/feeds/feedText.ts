import { sanitizeMultilineText, toText } from "../../core/rules/text";

/** As long as the networks take a description. */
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

/** A text as a feed has it: what was written with markup keeps its lines and lists, and nothing else. */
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
