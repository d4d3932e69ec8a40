import { type Fields, isRecord } from "../core/rules/cloudValues";
import { clampNumberOr } from "../core/rules/rounding";
import { cutText, removeAccents, toLowerText, toText } from "../core/rules/text";

/** Texts, names and numbers of a designed online store, as its owner types them. */
const LONGEST_NAME = 80;
/** As much of a name as an address carries. */
const LONGEST_SLUG = 50;

/** Keeps its lines, and the blanks at its ends: somebody may still be typing. */
export function cleanPremiumText(value: unknown, maxLength = 220): string {
  return cutText(toText(value).replace(/[^\P{Cc}\t\n\r\u0080-\u009f]/gu, ""), maxLength);
}

/** A text that was emptied stays empty. Only one that nobody has written takes the fallback. */
export function readPremiumTextSetting(settings: Fields, name: string, fallback: unknown, maxLength = 220): string {
  return cleanPremiumText(Object.hasOwn(settings, name) ? settings[name] : fallback, maxLength);
}

/** Names a page or a section inside the document. */
export function toPremiumId(value: unknown, fallback = "section"): string {
  return cutName(joinWords(toText(value).trim(), /[^\w-]+/g), LONGEST_NAME) || fallback;
}

/** Names a page in its address; empty for a text without letters and digits. */
export function toPremiumSlug(value: unknown): string {
  return cutName(joinWords(removeAccents(toLowerText(value).trim()), /[^a-z0-9-]+/g), LONGEST_NAME);
}

function joinWords(text: string, gap: RegExp): string {
  return text.replace(gap, "-").replace(/-{2,}/g, "-").replace(/^-|-$/g, "");
}

/** A dash at the end is gone when the name is read again, which then may be another one's. */
const cutName = (name: string, maxLength: number) => name.slice(0, maxLength).replace(/-$/, "");

export function makeUniquePremiumId(base: unknown, taken: ReadonlySet<string>, fallback = "item"): string {
  return findFree(toPremiumId(base || fallback, fallback), taken, LONGEST_NAME);
}

export const cutPremiumSlug = (name: string): string => cutName(name, LONGEST_SLUG);

export function makeUniquePremiumSlug(base: unknown, taken: ReadonlySet<string>): string {
  return findFree(toPremiumSlug(base || "pagina") || "pagina", taken, LONGEST_SLUG);
}

/** "fotos", "fotos-2", "fotos-3". A long name gives way to its number: two that differ behind the limit would be one. */
function findFree(name: string, taken: ReadonlySet<string>, maxLength: number): string {
  const whole = cutName(name, maxLength);
  for (let number = 2, candidate = whole; ; number++) {
    if (!taken.has(candidate)) return candidate;
    const suffix = `-${number}`;
    candidate = cutName(whole, maxLength - suffix.length) + suffix;
  }
}

export function clampPremiumNumber(value: unknown, min: number, max: number, fallback: number): number {
  return clampNumberOr(fallback, value, min, max);
}

/** Shares nothing with the original. Empty for what can't be written down. */
export function clonePremiumJson(value: unknown): Fields {
  try {
    const copy: unknown = JSON.parse(JSON.stringify(value));
    return isRecord(copy) ? copy : {};
  } catch {
    return {};
  }
}
