import { toText } from "../core/rules/text";

const MAX_PASTED = 1_500;
const MAX_VALUE = 180;
const MAX_TOKEN = 128;

/** Reads the token from what a store has pasted: the whole meta tag from Google, or only its content. */
export function normalizeGoogleSiteVerificationToken(pasted: unknown): string {
  const text = toText(pasted).trim().slice(0, MAX_PASTED);
  const [, , content = text] = /\bcontent\s*=\s*(["'])(.*?)\1/is.exec(text) ?? [];
  return content
    .trim()
    .slice(0, MAX_VALUE)
    .replace(/[^\w-]/g, "")
    .slice(0, MAX_TOKEN);
}
