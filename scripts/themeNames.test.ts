import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";

/** Sizes and corners that Tailwind has and the theme doesn't: such a class does nothing, and nobody is told. */
const FOREIGN_CLASS = /(?<![\w-])(?:text-(?:xs|sm|base|lg|\d?xl)|rounded-(?:xs|sm|md|lg|\d?xl))(?![\w-])/g;

test("letters and corners have sizes that the theme knows", () => {
  const found = readdirSync("src", { recursive: true, encoding: "utf8" })
    .filter((path) => path.endsWith(".tsx"))
    .flatMap((path) => (readFileSync(`src/${path}`, "utf8").match(FOREIGN_CLASS) ?? []).map((name) => [path, name]));
  expect(found).toEqual([]);
});
