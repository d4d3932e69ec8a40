/*
 * Checks the summary of a configured store and of one that has only a name.
 */
import { expect, test } from "vitest";
import { summarizeOnlineStore } from "./onlineStoreSummary";

test("the copied summary says in six lines where an online store stands", () => {
  const premiumStoreConfig = { enabled: true, published: true, slug: "el-faro" };
  // Both flags are set and the store is still noindex, so being published alone doesn't make it
  // indexable.
  expect(summarizeOnlineStore({ name: "El Faro", premiumStoreConfig })).toMatchObject({
    isEnabled: true,
    lines: [
      "Tienda: El Faro",
      "Slug: el-faro",
      expect.stringMatching(/^Estado: \w+$/),
      "Publicado: si",
      "Noindex: si",
      expect.stringMatching(/^Preview: https?:.*\/tienda\/el-faro$/),
    ],
  });
});

test("a store that has none yet is told why it isn't public", () => {
  // Without a configured slug the address is derived from the name.
  const { isEnabled, address, reasons } = summarizeOnlineStore({ name: "La Luna" });
  expect(isEnabled).toBe(false);
  expect(address).toMatch(/\/tienda\/la-luna$/);
  // The order of the reasons counts here too.
  expect(reasons).toEqual(["premium_disabled", "pilot_only", "not_published", "incomplete_config"]);
});
