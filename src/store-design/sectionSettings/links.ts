import { cleanPremiumText } from "../documentText";

/** Addresses of these types contain code or data themselves. Browsers ignore blanks and line breaks in them. */
const INLINE_CONTENT = /^(data|blob|javascript|vbscript):/i;

/** Reads the address of a button as the owner typed it: an anchor on the page, another page or another site. */
export function sanitizePremiumHref(stored: unknown): string {
  const href = cleanPremiumText(stored, 500);
  return INLINE_CONTENT.test(href.replace(/\s/g, "")) ? "" : href;
}
