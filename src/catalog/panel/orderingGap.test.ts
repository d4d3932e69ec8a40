/*
 * Checks which missing setting keeps a catalog from taking orders, with a table whose rows are
 * each spread over a store with the id s1. An undefined gap means that there is nothing to ask the
 * store for.
 */
import { expect, test } from "vitest";
import { findOrderingGap } from "./orderingGap";

const payments = { catalogPaymentsEnabled: true };
const noChatOrders = { catalogWhatsAppCheckoutEnabled: false };

// The first phone rows differ in length, not in format: 300 123 is too short to count as
// reachable, while 300 123 4567 is enough in spite of its spaces.
test.each([
  { store: {}, gap: "whatsapp" },
  { store: { catalogWhatsapp: "300 123" }, gap: "whatsapp" },
  { store: { catalogWhatsapp: "300 123 4567" }, gap: undefined },
  { store: { catalogContactPhones: [{ phone: "3001234567" }] }, gap: undefined },
  { store: payments, gap: undefined },
  // Online payments are only available in Colombia.
  { store: { ...payments, countryCode: "MX" }, gap: "whatsapp" },
  { store: { ...noChatOrders, catalogWhatsapp: "3001234567" }, gap: "payments" },
  { store: { publicOrderingEnabled: false }, gap: undefined },
  { store: { businessType: "restaurant", restaurant: { enabled: true } }, gap: undefined },
])("a catalog whose store has $store lacks $gap to take orders", ({ store, gap }) => {
  expect(findOrderingGap({ id: "s1", ...store })).toBe(gap);
});
