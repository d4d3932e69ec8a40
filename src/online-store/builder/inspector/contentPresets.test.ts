/*
 * Checks that every preset passes the settings reader of its section type unchanged, and that list
 * entries are numbered and moved as expected. The table of presets is built once from the keys of
 * the section type labels, so a new type is covered without a change here.
 */
import { expect, test } from "vitest";
import { readPremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import { type PremiumSectionType, premiumSectionTypeLabels } from "../../../store-design/sectionTypes";
import { getPremiumSectionContentPresets } from "./contentPresets";
import { moveItem, nextPremiumItemId } from "./itemIds";

const types = Object.keys(premiumSectionTypeLabels) as PremiumSectionType[];
const presets = types.flatMap((type) => getPremiumSectionContentPresets(type).map((preset) => ({ type, ...preset })));

test("a section takes its quick designs as they are written, without cutting a word", () => {
  for (const { type, id, settings } of presets) {
    // The reader may return more settings than the preset gives, so only the given ones are
    // compared. The id names the failing preset in the message.
    expect(readPremiumSectionSettings(type, settings), id).toMatchObject(settings);
  }
  // The set drops repeated ids, so a duplicate lowers the count just as a missing preset does.
  // Adding a preset means raising this number.
  expect(new Set(presets.map(({ id }) => id)).size).toBe(19);
  expect(getPremiumSectionContentPresets("hero").map(({ id }) => id)).toEqual(["hero-editorial", "hero-centered"]);
});

// "constructor" is inherited by every plain object, so a lookup without an own-property check
// would return a function here.
test.each(["footer", "constructor", ""])("nobody but the owner knows what to write into %j", (type) => {
  expect(getPremiumSectionContentPresets(type)).toEqual([]);
});

// Numbering starts after the count of distinct, non-empty ids and skips taken ones. With "faq-1"
// and "faq-3" it starts at 3, which is taken, and ends at 4. In the last row the repeated and the
// empty id leave one distinct id, so it gives 2.
test.each([
  { taken: ["faq-1", "faq-3"], next: "faq-4" },
  { taken: ["faq-2"], next: "faq-3" },
  { taken: ["faq-5"], next: "faq-2" },
  { taken: ["faq-1", "faq-1", ""], next: "faq-2" },
])("after $taken comes $next", ({ taken, next }) => {
  expect(
    nextPremiumItemId(
      taken.map((id) => ({ id })),
      "faq",
    ),
  ).toBe(next);
});

test("an entry moves within its list", () => {
  const items = [{ id: "a" }, { id: "b" }, { id: "c" }];
  expect(moveItem(items, "b", 1)?.map(({ id }) => id)).toEqual(["a", "c", "b"]);
  expect([moveItem(items, "a", -1), moveItem(items, "c", 1), moveItem(items, "d", 1)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});
