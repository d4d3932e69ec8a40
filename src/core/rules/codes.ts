import { slugify } from "./text";

/** Names and numbers that Quorvi gives: of stores in addresses, of orders on paper, of records. */
export const quorviProductName = "Quorvi";
export const quorviProductTagline = "Business Manager";

const MAX_SLUG_LENGTH = 50;

/** Stored ids contain this too, so a name that was cut keeps the dash at its end. */
export function slugifyStoreName(name: unknown): string {
  return slugify(name).slice(0, MAX_SLUG_LENGTH) || "tienda";
}

export function buildPublicCatalogId(ownerUid: string, storeId: string, storeName: unknown): string {
  return `${slugifyStoreName(storeName)}-${ownerUid}_${storeId}`;
}

/** "QV-260305-7K2M": the day in UTC, and enough chance for a day's orders. */
export function generateOrderCode(prefix = "QV"): string {
  const day = new Date().toISOString().slice(2, 10).replaceAll("-", "");
  return `${prefix}-${day}-${drawRandomCharacters(4).toUpperCase()}`;
}

export function generateShortId(): string {
  return drawRandomCharacters(9);
}

/** Digits and small letters. Nobody may be kept out by them: they can be guessed. */
export function drawRandomCharacters(count: number): string {
  return Array.from({ length: count }, () => Math.floor(drawNumber() * 36).toString(36)).join("");
}

const drawByChance = () => Math.random();
let drawNumber = drawByChance;

/** The cloud may run a change again, with the ids that it drew the first time. Each draw gives a number from 0 to below 1. */
export function drawFrom<Result>(draw: () => number, run: () => Result): Result {
  drawNumber = draw;
  try {
    return run();
  } finally {
    drawNumber = drawByChance;
  }
}

const SECRET_BYTES = 32;

/** 64 characters that nobody can guess, for what only their holder may open. */
export function drawSecret(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(SECRET_BYTES));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}
