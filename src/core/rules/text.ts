/** Small readings of values that people typed or that old records hold. None of them fails. */
export function toText(value: unknown): string {
  try {
    return String(value ?? "");
  } catch {
    // Some values refuse to become text, such as objects without a prototype.
    return "";
  }
}

/** The value as `Number()` reads it, which fails at some records. No record and no list is a number. */
export const asNumber = (value: unknown): number => (value && typeof value === "object" ? Number.NaN : Number(value));

export function toLowerText(value: unknown): string {
  return toText(value).toLowerCase();
}

/**
 * The first that isn't empty, trimmed. Older records hold some ids as numbers, or under other names. `isKnown && name`
 * has no text where the condition fails.
 */
export function firstText(...values: unknown[]): string {
  for (const value of values) {
    const text = value === false ? "" : toText(value).trim();
    if (text) return text;
  }
  return "";
}

export function asArray<Item>(value: Item[] | null | undefined): Item[];
export function asArray(value: unknown): unknown[];
export function asArray(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export const countOf = (count: number, one: string, many: string): string => `${count} ${count === 1 ? one : many}`;

/** "inventario, ventas y pedidos" */
export const joinNames = (names: readonly string[]): string =>
  [names.slice(0, -1).join(", "), ...names.slice(-1)].filter(Boolean).join(" y ");

export function nameOrDefault(value: unknown, fallback = "Sin nombre"): string {
  return toText(value).trim() || fallback;
}

/** An emoji counts as two characters. Half a one is none, and the cloud would keep another sign in its place. */
export function dropHalfCharacters(text: string): string {
  return text.replace(/\p{Cs}/gu, "");
}

/** The beginning of the text, up to this many characters. An emoji that would be cut in two is left out. */
export function cutText(text: string, maxLength = Number.POSITIVE_INFINITY): string {
  return text.length > maxLength ? dropHalfCharacters(text.slice(0, maxLength)) : text;
}

/** The text in one line, up to this many characters. */
export function sanitizePlainText(text: unknown, maxLength = 2_000): string {
  const line = toText(text)
    .replace(/[\p{Cc}\s]+/gu, " ")
    .trim();
  return cutText(line, maxLength);
}

/** Keeps its lines, and no more than one empty line between two others. */
export function sanitizeMultilineText(text: unknown, maxLength = 500): string {
  const lines = toText(text).split(/\r\n?|\n/);
  const tidied = lines
    .map((line) => sanitizePlainText(line, line.length))
    .join("\n")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
  return cutText(tidied, maxLength);
}

/** Units as people write them after an amount. */
const UNIT = /^(ml|cl|l|lts?|cc|mg|g|grs?|kg|lbs?|oz|mm|cm|m|mts?|km|un|unds?)$/;

/** Units keep their form: "Agua 600 ml". */
export function capitalizeWords(text: unknown): string {
  const written = toText(text);
  return written.replace(/(^|\s)(\p{L})(\p{L}*)/gu, (word, before: string, first: string, rest: string, at: number) => {
    const isUnit = UNIT.test(first + rest) && /\d\s*$/.test(written.slice(0, at));
    return isUnit ? word : before + first.toUpperCase() + rest;
  });
}

export function digitsOnly(text: unknown): string {
  return toText(text).replace(/\D/g, "");
}

/** Digits of a number within a town, without any code before it. */
const SHORTEST_PHONE = 7;

export const isWholePhone = (text: unknown): boolean => digitsOnly(text).length >= SHORTEST_PHONE;

/**
 * Whether digits are missing from a number that somebody is typing: mobile numbers begin with 3 and have ten digits.
 * Records and functions keep to `isWholePhone`, which also takes what was saved earlier.
 */
export const isPhoneCutShort = (text: unknown): boolean =>
  !isWholePhone(text) || /^(57)?3\d{8}$/.test(digitsOnly(text));

/** What people write where a form insists on an address they don't have. */
const PLACEHOLDER_EMAILS = new Set([
  "na",
  "n/a",
  "no",
  "no aplica",
  "no tiene",
  "notiene@",
  "notiene@gmail",
  "notiene@gmail.com",
]);

export function isValidEmail(text: unknown): boolean {
  const email = toLowerText(text).trim();
  return !PLACEHOLDER_EMAILS.has(email) && /^[^\s@]+@[^\s@]+\.[^\s@.]{2,}$/.test(email);
}

/** The month on the device's own calendar: "2026-03". */
export function getMonthKey(date: Date = new Date()): string {
  return `${date.getFullYear()}-${String(date.getMonth() + 1).padStart(2, "0")}`;
}

/** The beginning of 1970 for anything that isn't a date. */
export function toValidDate(value: unknown): Date {
  const date = new Date(value instanceof Date || typeof value === "number" ? value : toText(value));
  return Number.isNaN(date.getTime()) ? new Date(0) : date;
}

/** Compares by the characters' codes, so that every device sorts alike. */
export const compareTexts = (one: string, other: string) => (one === other ? 0 : one < other ? -1 : 1);

/** The text without accents, for search forms, slugs and keys. */
export function removeAccents(text: string): string {
  return text.normalize("NFD").replace(/[\u0300-\u036f]/g, "");
}

/** "Café de Ana" is "cafe-de-ana". Empty for a text without letters and digits. */
export function slugify(text: unknown): string {
  return removeAccents(toLowerText(text))
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
}

/** A name for files and records in which people recognise the original: "Café de Ana" becomes "Cafe-de-Ana". */
export function slugifyKeepingCase(text: unknown, maxLength: number): string {
  const slug = removeAccents(toText(text).trim())
    .replace(/[^\w-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  return slug.slice(0, maxLength);
}
