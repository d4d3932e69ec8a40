/*
 * Copies two ids through three stores and checks that their first 80 characters still differ.
 */
import { expect, test } from "vitest";
import { getStoreCopyId } from "./recordIds";

test("products of one import that go from store to store stay apart for campaigns, which read 80 characters", () => {
  const copied = ["1", "2"].map((item) => {
    const id = `import-product-import-1766587200000-import-item-1766587200000-${item}`;
    // From 63 characters, 10 more a store make 83 at the second: a plain cut would lose the last
    // digit, the only difference.
    return ["norte-001", "sur-00002", "playa-003"].reduce((known, storeId) => getStoreCopyId(storeId, known), id);
  });
  expect(new Set(copied.map((id) => id.slice(0, 80))).size).toBe(2);
});
