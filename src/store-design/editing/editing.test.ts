/*
 * Runs the operations on pages, the menu, sections and saved sections against one default store
 * and reads the documents that they return. The tests share that store and chain calls, which only
 * works because an operation returns a new document and leaves its input alone. A refused
 * operation has to return the very object that it was given, so refusals are checked with toBe;
 * toEqual would also accept an equal copy that had needlessly become a draft.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../builderDocument";
import { findPremiumSection, getPremiumBuilderPage } from "../documentPages";
import { resolvePremiumStorePage } from "../storeRoute";
import { updatePremiumBuilderNavigation } from "./navigation";
import {
  createPremiumBuilderPage,
  duplicatePremiumBuilderPage,
  removePremiumBuilderPage,
  setPremiumBuilderActivePage,
  updatePremiumBuilderPage,
} from "./pages";
import {
  detachPremiumSection,
  insertPremiumSavedSection,
  listPremiumSavedSections,
  relinkPremiumSectionToSaved,
  removePremiumSavedSection,
  savePremiumSectionAsSaved,
  updatePremiumSavedSection,
  updatePremiumSavedSectionFromSection,
} from "./savedSections";
import {
  duplicatePremiumSection,
  movePremiumSectionByOffset,
  movePremiumSectionRelative,
  removePremiumSectionFromPage,
  setPremiumSectionResponsive,
} from "./sections";

/**
 * Normalizing nothing yields the five default pages, with a home page that is titled after the
 * store. Later counts build on these five.
 */
const shop = normalizePremiumBuilder(undefined, {}, { name: "Luna" });
const homeIds = (document: PremiumBuilder) => getPremiumBuilderPage(document, "home").sectionIds;

test("a new page has an introduction, an address and its word in the menu", () => {
  const document = createPremiumBuilderPage(shop, { title: "Bodas y quinceaños" });
  expect(getPremiumBuilderPage(document)).toMatchObject({
    id: "Bodas-y-quincea-os",
    slug: "bodas-y-quinceanos",
    sectionIds: ["header", "text", "footer"],
    seo: { title: "Bodas y quinceaños", description: "" },
  });
  expect(findPremiumSection(document, "text")?.settings).toMatchObject({ title: "Bodas y quinceaños" });
  expect(document.navigation.headerLinks.at(-1)).toMatchObject({ label: "Bodas y quinceaños", kind: "page" });
  expect(document.publish).toMatchObject({ status: "draft", draftUpdatedAt: expect.stringMatching(/^\d{4}-/) });
  // The store that was passed in still has its five pages, so the new page went into a copy of the
  // list.
  expect(shop.pages).toHaveLength(5);
});

test("a page that its owner made can be removed with all that only it has, and leaves room for another", () => {
  const document = duplicatePremiumBuilderPage(createPremiumBuilderPage(shop, { title: "Bodas" }), "Bodas");
  // The copy was the active page. Removing it makes "home" active, while "Bodas" stays, because
  // the copy had a text section of its own.
  expect(removePremiumBuilderPage(document, "Bodas-copy")).toMatchObject({
    pages: [...shop.pages, { id: "Bodas" }],
    activePageId: "home",
  });
  const removed = removePremiumBuilderPage(removePremiumBuilderPage(document, "Bodas-copy"), "Bodas");
  // Only the publish state may differ from the untouched store. A leftover section or menu link of
  // either page would fail here.
  expect(removed).toEqual({ ...shop, publish: expect.anything() });
  // Normalizing what is left changes nothing, so a removal doesn't leave anything behind that the
  // next load would repair.
  expect(normalizePremiumBuilder(structuredClone(removed))).toEqual(removed);
  // "about" is one of the default pages, which can be hidden but not removed.
  expect(removePremiumBuilderPage(shop, "about")).toBe(shop);
});

test("a copied page shares what every page has, and has the rest for itself", () => {
  const document = duplicatePremiumBuilderPage(shop, "home");
  const copy = getPremiumBuilderPage(document);
  expect(copy).toMatchObject({
    id: "home-copy",
    type: "custom",
    title: "Luna copia",
    slug: "luna-copia",
    locked: false,
  });
  // A copied section is named after its original and the new page, such as "hero" and "home-copy".
  // The header, the catalog and the footer keep their ids, since both pages show the same ones.
  expect(copy.sectionIds).toEqual([
    "header",
    "hero-home-copy",
    "benefits-home-copy",
    "categories-home-copy",
    "featuredProducts-home-copy",
    "catalog",
    "contact-home-copy",
    "footer",
  ]);
  expect(findPremiumSection(document, "hero-home-copy")?.label).toBe("Portada principal copia");
});

// Both titles are longer than the 50 characters of a slug, and the second, with 85, is also longer
// than the 80 of an id. Names that were cut without making room for a number would be equal.
test.each([
  "Arreglos florales para bodas y quinceaños en Medellín",
  "Arreglos florales para bodas, grados y aniversarios, con entrega el mismo día en Cali",
])("copies of the page «%s» open themselves, not their original, also after a reload", (title) => {
  // Without a page id, the active page is copied, which is the one just created.
  const copied = duplicatePremiumBuilderPage(createPremiumBuilderPage(shop, { title }));
  const twice = normalizePremiumBuilder(JSON.parse(JSON.stringify(createPremiumBuilderPage(copied, { title }))));
  // The five default pages come first, so the rest are the page, its copy and the second page with
  // the same title.
  const own = twice.pages.slice(5);
  expect(own).toHaveLength(3);
  for (const { id, slug } of own) expect(resolvePremiumStorePage(twice, slug).pageId).toBe(id);
  expect(new Set(twice.navigation.headerLinks.map(({ id }) => id)).size).toBe(6);
  // Five default pages and three more reach the limit, so both creating and copying are refused
  // from here on.
  expect(createPremiumBuilderPage(twice)).toBe(twice);
  expect(duplicatePremiumBuilderPage(twice)).toBe(twice);
});

test("a changed page keeps what every page needs", () => {
  // The header and footer are missing from the given list and are added again, while the search
  // description survives a change that only names the title. An emptied title stays empty instead
  // of going back to the old one.
  const document = updatePremiumBuilderPage(shop, "about", { title: "", sectionIds: ["faq"], seo: { title: "Luna" } });
  expect(getPremiumBuilderPage(document, "about")).toMatchObject({
    title: "",
    slug: "nosotros",
    sectionIds: ["faq", "header", "footer"],
    seo: { title: "Luna", description: "" },
  });
  // The home page keeps its empty slug whatever is asked for, since its address is the root of the
  // store.
  expect(updatePremiumBuilderPage(shop, "home", { slug: "x" }).pages[0]?.slug).toBe("");
});

test("an emptied menu stays as it was", () => {
  const one = updatePremiumBuilderNavigation(shop, { headerLinks: [{ label: "Todo", targetPageId: "products" }] });
  expect(one.navigation.headerLinks).toHaveLength(1);
  expect(updatePremiumBuilderNavigation(one, { headerLinks: [] }).navigation.headerLinks).toHaveLength(1);
});

test("sections move inside their page, never past its header and footer", () => {
  // The home page starts as header, hero, benefits, categories, featuredProducts, catalog,
  // contact, footer. The expected positions below are counted from this order.
  expect(homeIds(movePremiumSectionByOffset(shop, "benefits", -1)).slice(0, 3)).toEqual(["header", "benefits", "hero"]);
  expect(homeIds(movePremiumSectionRelative(shop, "hero", "catalog", "after")).slice(4, 6)).toEqual([
    "catalog",
    "hero",
  ]);
  // Without a fourth argument, the section is placed before its target.
  expect(homeIds(movePremiumSectionRelative(shop, "contact", "hero")).slice(1, 3)).toEqual(["contact", "hero"]);
  // In turn: hero would pass the header, contact would pass the footer, the footer itself doesn't
  // move, "faq" isn't on the home page, nothing goes before the header, and a section can't be its
  // own target.
  for (const refused of [
    movePremiumSectionByOffset(shop, "hero", -1),
    movePremiumSectionByOffset(shop, "contact", 1),
    movePremiumSectionByOffset(shop, "footer", -1),
    movePremiumSectionByOffset(shop, "faq", 1),
    movePremiumSectionRelative(shop, "hero", "header"),
    movePremiumSectionRelative(shop, "hero", "hero"),
  ]) {
    expect(refused).toBe(shop);
  }
});

test("a copied section stands behind its original; one that is taken away is hidden everywhere", () => {
  const copied = duplicatePremiumSection(shop, "hero");
  // The copy takes the first free id, so "hero" is followed by "hero-2".
  expect(homeIds(copied).slice(1, 3)).toEqual(["hero", "hero-2"]);
  expect(duplicatePremiumSection(shop, "header")).toBe(shop);

  // The page "Nosotros" has this section, too, and keeps it.
  const removed = removePremiumSectionFromPage(shop, "benefits");
  expect(homeIds(removed)).not.toContain("benefits");
  expect(getPremiumBuilderPage(removed, "about").sectionIds).toContain("benefits");
  expect(findPremiumSection(removed, "benefits")?.visible).toBe(true);
  // No other page lists "hero", so it is hidden. It isn't deleted: its entry can still be found in
  // the document.
  expect(findPremiumSection(removePremiumSectionFromPage(shop, "hero"), "hero")?.visible).toBe(false);
  expect(removePremiumSectionFromPage(shop, "catalog")).toBe(shop);
});

test("what one kind of screen has for itself can be taken back", () => {
  const narrow = setPremiumSectionResponsive(shop, "hero", "mobile", { hidden: true, columns: 2 });
  expect(findPremiumSection(narrow, "hero")?.responsive.mobile).toEqual({ hidden: true, columns: 2 });
  // An empty value deletes the setting of that screen. Storing it would leave an entry behind, and
  // the record wouldn't be empty again.
  const again = setPremiumSectionResponsive(narrow, "hero", "mobile", { hidden: "", columns: "" });
  expect(findPremiumSection(again, "hero")?.responsive.mobile).toEqual({});
});

test("sections that were made from a saved one follow it until they are detached", () => {
  const library = savePremiumSectionAsSaved(shop, "faq");
  expect(library.blocks.savedSections).toMatchObject([
    { id: "faq-component", label: "Preguntas frecuentes", revision: 1 },
  ]);
  // Each insertion makes a section with an id of its own, placed in front of the footer.
  const twice = insertPremiumSavedSection(insertPremiumSavedSection(library, "faq-component"), "faq-component");
  expect(homeIds(twice).slice(-3)).toEqual(["faq-2", "faq-3", "footer"]);

  // Only "faq-2" still follows the saved section when its title changes. The detached "faq-3"
  // keeps the old title and revision 1 until it is linked again.
  const changed = updatePremiumSavedSection(detachPremiumSection(twice, "faq-3"), "faq-component", {
    settings: { title: "Dudas" },
  });
  const read = (document: PremiumBuilder, id: string) => {
    const { settings, componentRef } = findPremiumSection(document, id) ?? {};
    return [(settings as { title?: string } | undefined)?.title, componentRef?.revision, componentRef?.synced];
  };
  expect(read(changed, "faq-2")).toEqual(["Dudas", 2, true]);
  expect(read(changed, "faq-3")).toEqual(["Preguntas frecuentes", 1, false]);
  expect(read(relinkPremiumSectionToSaved(changed, "faq-3"), "faq-3")).toEqual(["Dudas", 2, true]);

  // Here the change goes the other way: the saved section takes over the content of "faq-3" as
  // revision 3, and the linked "faq-2" follows.
  const from = updatePremiumSavedSectionFromSection(changed, "faq-component", "faq-3");
  expect(read(from, "faq-2")).toEqual(["Preguntas frecuentes", 3, true]);
  const without = removePremiumSavedSection(from, "faq-component");
  expect(relinkPremiumSectionToSaved(without, "faq-2")).toBe(without);
});

test("a full library loses its last section; what every page has can't be saved", () => {
  let document = shop;
  // Twelve copies of "faq" fill the library. The thirteenth save puts "hero" at the front and
  // pushes out the last entry, which leaves eleven of "faq".
  for (let count = 0; count < 13; count++) document = savePremiumSectionAsSaved(document, count < 12 ? "faq" : "hero");
  expect(document.blocks.savedSections).toHaveLength(12);
  expect(document.blocks.savedSections[0]?.type).toBe("hero");
  expect(listPremiumSavedSections(document, { category: "portadas" })).toHaveLength(1);
  expect(listPremiumSavedSections(document, { query: "preguntas" })).toHaveLength(11);
  // The first two are shared by all pages, and the third doesn't exist.
  for (const id of ["catalog", "header", "gone"]) expect(savePremiumSectionAsSaved(shop, id)).toBe(shop);
});

test("no page is worked on that doesn't exist", () => {
  expect(setPremiumBuilderActivePage(shop, "about").activePageId).toBe("about");
  expect(setPremiumBuilderActivePage(shop, "gone")).toBe(shop);
});
