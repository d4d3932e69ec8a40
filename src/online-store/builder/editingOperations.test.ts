/*
 * Checks which section an insertion by type ends up with: an existing one that is shown again, or
 * a new one with an id of its own. The documents in the table all derive from one sample document,
 * which works because the operations return a changed copy and leave the one they were given as it
 * was.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../store-design/builderDocument";
import { getPremiumBuilderPage } from "../../store-design/documentPages";
import { removePremiumSectionFromPage } from "../../store-design/editing/sections";
import { designSampleStore } from "../../store-design/testing/designStore";
import { insertPremiumSectionByType, patchPremiumSection } from "./editingOperations";

const config = designSampleStore();
const store = normalizePremiumBuilder(config.builder, config);
const hide = (id: string) => patchPremiumSection(store, id, { visible: false });
const take = (id: string) => removePremiumSectionFromPage(store, id);

// A section that no page lists is taken back whether it is visible or not, which the third case
// covers. In the last one, the hidden section is listed by a page other than the active one.
// Showing it would change that page as well, so a second section is created.
test.each<{ name: string; before: PremiumBuilder; type: "announcement" | "textImage"; inserted: string }>([
  { name: "hidden on this page", before: hide("announcement"), type: "announcement", inserted: "announcement" },
  { name: "taken away", before: take("announcement"), type: "announcement", inserted: "announcement" },
  {
    name: "taken away and shown again",
    before: patchPremiumSection(take("announcement"), "announcement", { visible: true }),
    type: "announcement",
    inserted: "announcement",
  },
  {
    name: "hidden, and only on another page",
    before: { ...hide("textImage"), activePageId: "policies-page" },
    type: "textImage",
    inserted: "textImage-2",
  },
])("a section that was $name comes back as $inserted", ({ before, type, inserted }) => {
  const { document, sectionId } = insertPremiumSectionByType(before, type);
  expect(sectionId).toBe(inserted);
  expect(document.sections[inserted]?.visible).toBe(true);
  expect(getPremiumBuilderPage(document).sectionIds).toContain(inserted);
  // The section on the other page has to stay hidden when a new one was created in its place.
  if (inserted !== type) expect(document.sections[type]?.visible).toBe(false);
});

test("another footer is the one that every page has", () => {
  const inserted = { sectionId: "footer", document: store };
  expect(insertPremiumSectionByType(store, "footer")).toEqual(inserted);
  // Equal sections mean that the hidden footer itself became visible again and that no second one
  // was added beside it.
  expect(insertPremiumSectionByType(hide("footer"), "footer").document.sections).toEqual(store.sections);
});
