import { isRecord, toFields } from "../core/rules/cloudValues";
import { toTimestampMs } from "../core/rules/timestamps";

/** Carriers change their prices every day. */
export const envios99QuoteMaxAgeMs = 86_400_000;

/**
 * Returns when the quote expires, by the carrier's own date or by its age, whichever is earlier. Returns an empty text
 * when neither is known.
 */
export function getEnvios99QuoteExpiresAt(quote: unknown, maxAgeMs = envios99QuoteMaxAgeMs): string {
  const { expiresAt, quoteExpiresAt } = toFields(quote);
  const quotedAt = getQuoteTimeMs(quote);
  const ends = [
    toTimestampMs(expiresAt) ?? toTimestampMs(quoteExpiresAt),
    quotedAt === undefined ? undefined : quotedAt + Math.max(0, maxAgeMs),
  ].filter((time) => time !== undefined);
  return ends.length ? new Date(Math.min(...ends)).toISOString() : "";
}

export function isEnvios99QuoteExpired(quote: unknown, now: number = Date.now(), maxAgeMs?: number): boolean {
  if (!isRecord(quote)) return false;
  const expiresAt = getEnvios99QuoteExpiresAt(quote, maxAgeMs);
  return !expiresAt || now > Date.parse(expiresAt);
}

function getQuoteTimeMs(quote: unknown): number | undefined {
  const { quotedAt, createdAt, quoteCreatedAt, updatedAt } = toFields(quote);
  return [quotedAt, createdAt, quoteCreatedAt, updatedAt].map(toTimestampMs).find((time) => time !== undefined);
}
