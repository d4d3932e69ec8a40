/*
 * Checks that the inbox sorts entries by date and then keeps the first of each key, so the newest
 * of several duplicates is the one shown.
 */
import { expect, test } from "vitest";
import { dedupeCatalogInboxOrders } from "./catalogInbox";

const form = { source: "public_customer_form", ownerUid: "u1", storeId: "s1" };

test("the inbox shows the newest first, and each order or person once", () => {
  // f1 and f2 match once "1.020" becomes 1020 and the name is trimmed and lowercased. f3 and f4
  // say nothing of a person, so their shared publicFormId joins them. The undated o2 comes last.
  const entries = [
    { id: "o1", createdAt: "2026-01-01" },
    { id: "f1", createdAt: "2026-01-02", ...form, customerSnapshot: { document: "1.020", name: "Ana" } },
    { id: "f2", createdAt: "2026-01-03", ...form, formAnswers: { document: "1020", name: " ANA " } },
    { id: "f3", createdAt: "2026-01-04", ...form, publicFormId: "x" },
    { id: "f4", updatedAt: "2026-01-05", ...form, publicFormId: "x" },
    { id: "o1", createdAt: "2026-01-06" },
    { id: "o2" },
  ];
  const shown = dedupeCatalogInboxOrders(entries);
  expect(shown.map(({ id, createdAt }) => [id, createdAt])).toEqual([
    ["o1", "2026-01-06"],
    ["f4", undefined],
    ["f2", "2026-01-03"],
    ["o2", undefined],
  ]);
});
