import { type Fields, isRecord } from "../core/rules/cloudValues";
import { clampNumberOr } from "../core/rules/rounding";
import { cutText, removeAccents, toLowerText, toText } from "../core/rules/text";

/*
 * Reads the texts, ids and numbers of a designed online store as the owner types them.
 */

const LONGEST_NAME = 80;
/** How much of a name fits into an address. */
const LONGEST_SLUG = 50;

/** Removes control characters. Line breaks and the blanks at both ends stay, since somebody may still be typing. */
export function cleanPremiumText(value: unknown, maxLength = 220): string {
  return cutText(toText(value).replace(/[^\P{Cc}\t\n\r\u0080-\u009f]/gu, ""), maxLength);
}

/** Reads a text. One that the owner has emptied stays empty; only a missing one is replaced by the fallback. */
export function readPremiumTextSetting(settings: Fields, name: string, fallback: unknown, maxLength = 220): string {
  return cleanPremiumText(Object.hasOwn(settings, name) ? settings[name] : fallback, maxLength);
}

/** Turns a text into the id of a page or a section within the document. */
export function toPremiumId(value: unknown, fallback = "section"): string {
  return cutName(joinWords(toText(value).trim(), /[^\w-]+/g), LONGEST_NAME) || fallback;
}

/** Turns a text into the name of a page in its address. Empty for a text without letters and digits. */
export function toPremiumSlug(value: unknown): string {
  return cutName(joinWords(removeAccents(toLowerText(value).trim()), /[^a-z0-9-]+/g), LONGEST_NAME);
}

function joinWords(text: string, gap: RegExp): string {
  return text.replace(gap, "-").replace(/-{2,}/g, "-").replace(/^-|-$/g, "");
}

/**
 * Removes a dash at the end, too: it would be lost when the name is read again, and the name could then be that of
 * another entry.
 */
const cutName = (name: string, maxLength: number) => name.slice(0, maxLength).replace(/-$/, "");

export function makeUniquePremiumId(base: unknown, taken: ReadonlySet<string>, fallback = "item"): string {
  return findFree(toPremiumId(base || fallback, fallback), taken, LONGEST_NAME);
}

export const cutPremiumSlug = (name: string): string => cutName(name, LONGEST_SLUG);

export function makeUniquePremiumSlug(base: unknown, taken: ReadonlySet<string>): string {
  return findFree(toPremiumSlug(base || "pagina") || "pagina", taken, LONGEST_SLUG);
}

/**
 * Returns a free name: "fotos", "fotos-2", "fotos-3". Long names are shortened to make room for the number, since names
 * that only differ beyond the limit would become the same.
 */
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

/** Returns an independent copy, or an empty record for what can't be written as JSON. */
export function clonePremiumJson(value: unknown): Fields {
  try {
    const copy: unknown = JSON.parse(JSON.stringify(value));
    return isRecord(copy) ? copy : {};
  } catch {
    return {};
  }
}
