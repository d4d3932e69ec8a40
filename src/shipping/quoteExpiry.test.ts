/*
 * Checks against a fixed time when a quote counts as expired, by its age or its carrier's date.
 */
import { expect, test } from "vitest";
import { isEnvios99QuoteExpired } from "./quoteExpiry";

const now = Date.parse("2026-03-05T12:00:00Z");

// A quote whose time can't be read counts as expired, but a missing quote doesn't. The carrier's
// 11:50 wins over the age limit, which would last until the next day.
test.each([
  { name: "of an hour ago", quote: { createdAt: "2026-03-05T11:00:00Z" }, isExpired: false },
  { name: "of two days ago", quote: { createdAt: new Date("2026-03-03T12:00:00Z") }, isExpired: true },
  {
    name: "of the cloud's clock",
    quote: { quotedAt: { seconds: now / 1_000 - 60, nanoseconds: 0 } },
    isExpired: false,
  },
  {
    name: "that its carrier ended early",
    quote: { createdAt: "2026-03-05T11:00:00Z", expiresAt: "2026-03-05T11:50:00Z" },
    isExpired: true,
  },
  { name: "of an unknown time", quote: { createdAt: "ayer" }, isExpired: true },
  { name: "that isn't there", quote: null, isExpired: false },
])("a price $name has ended: $isExpired", ({ quote, isExpired }) => {
  expect(isEnvios99QuoteExpired(quote, now)).toBe(isExpired);
});
