/*
 * Checks that a change begun under one account isn't shown after `resetAccount`.
 */
import { expect, test } from "vitest";
import { useCollections } from "../state/collections";
import { resetAccount } from "../state/resetAccount";
import { beginLocalChange } from "./localChange";

test("what is saved while the account changes doesn't show in the next one", () => {
  // Both begin before the reset and so hold the same epoch; only `late` shows its record after it
  // has passed.
  const [ended, late] = [beginLocalChange(), beginLocalChange()];
  ended.show("customers", { id: "marta" });
  expect(useCollections.getState().customers).toMatchObject([{ id: "marta" }]);
  resetAccount();
  late.show("customers", { id: "luz" });
  expect(useCollections.getState().customers).toEqual([]);
});
