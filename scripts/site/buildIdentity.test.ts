/*
 * Builds a small source tree in a temporary folder and checks that its id repeats while nothing
 * changes and differs after a change of setting, path or content.
 */
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { identifyBuild } from "./buildIdentity.ts";

test("a build keeps its id until a file or a setting changes", () => {
  const root = mkdtempSync(join(tmpdir(), "quorvi-build-"));
  const identify = (settings = {}) => identifyBuild(root, ["index.html", "src"], settings);
  mkdirSync(join(root, "src/pos"), { recursive: true });
  writeFileSync(join(root, "index.html"), "page");
  writeFileSync(join(root, "src/pos/cart.ts"), "cart");
  const first = identify();
  expect(first).toMatch(/^[\da-f]{12}$/);
  expect(identify()).toBe(first);

  const ids = [first, identify({ VITE_PRODUCT_DOMAIN: "quorvi.co" })];
  // The content stays the same, so only the path in the hash can change this id.
  renameSync(join(root, "src/pos/cart.ts"), join(root, "src/cart.ts"));
  ids.push(identify());
  // "card" is as long as "cart", so the hashed length stays 4 and only the content differs.
  writeFileSync(join(root, "src/cart.ts"), "card");
  ids.push(identify());
  expect(new Set(ids).size).toBe(ids.length);
  rmSync(root, { recursive: true });
});
