/*
 * Reads both rules files from the working directory, so the test fails as soon as either loses the
 * exact text that `nameMakers` replaces.
 */
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { nameMakers } from "./nameMakers";

test.each(["firestore.rules", "storage.rules"])("%s knows nobody but those whom its deployment names", (file) => {
  const rules = readFileSync(file, "utf8");
  expect(nameMakers(rules, [])).toBe(rules);
  expect(nameMakers(rules, ["soporte@quorvi.test"])).toContain('return ["soporte@quorvi.test"];');
  expect(() => nameMakers("", [])).toThrow();
});
