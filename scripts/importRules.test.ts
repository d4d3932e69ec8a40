/*
 * Checks two rules about imports that the type checker doesn't cover. The first test builds a
 * small tree of one-line files in a temporary folder, runs the project's own Biome settings on it
 * and compares the files reported with the ones expected. The second reads the real folders and
 * looks for modules whose paths differ only in capitals or in the ending.
 */
import { spawnSync } from "node:child_process";
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { expect, test } from "vitest";

/**
 * Each key is a file to write and its value the one import in it. The keys are also the exact list
 * that lint must report.
 */
const REFUSED = {
  "src/core/rules/money.ts": "../../ui/Button",
  "src/ui/Button.ts": "../local-first/outbox",
  "src/local-first/outbox.ts": "../inventory/stock/lots",
  "src/pos/cart/CartPanel.ts": "../../shell/state/session",
  "src/pos/cart/cartTotals.ts": "../state/posSaleStore",
  // A business folder may only import from those before it.
  "src/goods/model/product.ts": "../../sales/records/saleItems",
  "src/sales/records/saleItems.ts": "../../pos/cart/cart",
  "src/inventory/stock/lots.ts": "../../pos/stock/lots",
  "src/orders/list/orderRow.ts": "../../admin/approvals/approval",
  "src/online-store/Page.ts": "../chat/Thread",
};
/**
 * Written beside the refused files but expected to stay unreported. A path may stand in only one
 * of the two lists, since these entries replace equal keys when both are merged.
 */
const ALLOWED = {
  "src/core/rules/codes.ts": "../backend/settings",
  "src/ui/Select.ts": "../core/rules/money",
  "src/pos/cart/CartLine.ts": "../../inventory/stock/lots",
  "src/admin/settings/sections.ts": "../../catalog/settings/Section",
  // A test may import from above what its rule is used for.
  "src/goods/model/product.test.ts": "../../pos/cart/cart",
  "src/shell/layout/tabs/PosTab.ts": "../../../pos/PosSaleScreen",
};

test("lint refuses imports that point upwards between the folders, and no others", () => {
  const folder = mkdtempSync(join(tmpdir(), "quorvi-imports-"));
  mkdirSync(join(folder, "scripts"));
  for (const file of ["biome.json", "scripts/plainProperties.grit"]) copyFileSync(file, join(folder, file));
  for (const [file, target] of Object.entries({ ...REFUSED, ...ALLOWED })) {
    // Several samples share a folder, such as src/pos/cart, and recursive keeps the second mkdir
    // from failing.
    mkdirSync(join(folder, dirname(file)), { recursive: true });
    writeFileSync(join(folder, file), `import "${target}";\n`);
  }
  // Only the rule under test runs, so other findings about these bare files can't appear.
  const lint = ["lint", "--vcs-enabled=false", "--only=style/noRestrictedImports", "."];
  // The path to Biome must be absolute, because the command runs inside the temporary folder.
  const { stderr } = spawnSync(resolve("node_modules/.bin/biome"), lint, { cwd: folder, encoding: "utf8" });
  rmSync(folder, { recursive: true });

  // Two rules can refuse the same import, so each file is counted once.
  const refused = new Set(
    [...stderr.matchAll(/^(src\/\S+?):\d+:\d+ lint\/style\/noRestrictedImports/gm)].map(([, file]) => file),
  );
  // Equality works both ways: a refused import that lint lets through is missing here, and an
  // allowed one that it reports is one too many.
  expect([...refused].sort()).toEqual(Object.keys(REFUSED).sort());
});

test("no import finds another file where a disk takes capital and small letters for the same", () => {
  // The ending is cut off because imports leave it out: Cart.ts and cart.tsx in one folder both
  // answer to "./cart" on such a disk. Files with other endings drop out.
  const modules = ["src", "backend", "tests", "scripts"]
    .flatMap((folder) => readdirSync(folder, { recursive: true, encoding: "utf8" }).map((file) => join(folder, file)))
    .flatMap((file) => /^(.+)\.tsx?$/.exec(file)?.[1] ?? []);
  const seen = new Set<string>();
  // The first of two equal paths is only remembered; the later one is reported, in its own
  // spelling.
  const doubles = modules.filter((module) => {
    const isKnown = seen.has(module.toLowerCase());
    seen.add(module.toLowerCase());
    return isKnown;
  });
  expect(doubles).toEqual([]);
});
