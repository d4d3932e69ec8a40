import { cleanPremiumText } from "../documentText";

/** These run what stands in the address itself. Browsers pass over blanks and line ends in them. */
const INLINE_CONTENT = /^(data|blob|javascript|vbscript):/i;

/** Where a button leads, as its owner typed it: to a place on the page, to another page or to another site. */
export function sanitizePremiumHref(stored: unknown): string {
  const href = cleanPremiumText(stored, 500);
  return INLINE_CONTENT.test(href.replace(/\s/g, "")) ? "" : href;
}
