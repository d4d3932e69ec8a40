/*
 * Checks what the normalizers of a store's design make of missing, partial, older or wrong values.
 * Whole documents go through `normalizePremiumBuilder`, which passes each part on to the reader
 * for sections, pages, menu, theme or saved blocks; the theme, the screen overrides and the
 * component reference are also tested directly. The tests share only the list of page ids. Where
 * `toMatchObject` is used, just the fields that the test is about are compared.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder } from "./builderDocument";
import { normalizePremiumBreakpointOverride, normalizePremiumComponentRef } from "./builderSection";
import { normalizePremiumBuilderTheme } from "./builderTheme";

/**
 * The order matters: these ids come first in every normalized document, and pages of the owner's
 * own follow them.
 */
const PAGES = ["home", "products", "about", "contact-page", "policies-page"];

test("a store that nobody has designed has five pages, a menu and its products", () => {
  const document = normalizePremiumBuilder(undefined, {}, { name: "Café Luna" });
  expect(document.pages.map(({ id }) => id)).toEqual(PAGES);
  expect(document.pages[0]).toMatchObject({ title: "Café Luna", slug: "", locked: true });
  expect(Object.keys(document.sections)).toHaveLength(11);
  expect(document.navigation.headerLinks.map(({ label }) => label)).toEqual([
    "Inicio",
    "Productos",
    "Nosotros",
    "Contacto",
  ]);
  // The stored navigation is missing, so the default footer appears. Its column has no title of
  // its own and gets "Enlaces", and it has three links, one fewer than the header.
  expect(document.navigation.footerColumns).toMatchObject([{ title: "Enlaces", links: [{}, {}, {}] }]);
  expect(document).toMatchObject({ activePageId: "home", deviceMode: "desktop", publish: { status: "draft" } });
});

test("the first page follows the order that the store had, and hides what it had switched off", () => {
  const sections = { sectionOrder: ["hero", "testimonials", "policies"], enabledSections: ["hero"] };
  const document = normalizePremiumBuilder(undefined, { sections });
  expect(document.pages[0]?.sectionIds).toEqual([
    "header",
    "hero",
    "policies",
    "benefits",
    "categories",
    "featuredProducts",
    "catalog",
    "contact",
    "footer",
  ]);
  // This looks at all sections of the document, not just those of the first page, so "faq" and
  // "textImage" count too. "policies" is listed on the page above but is absent here: a page can
  // list a section that is hidden.
  const shown = Object.values(document.sections).filter(({ visible }) => visible);
  expect(shown.map(({ id }) => id).sort()).toEqual(
    ["benefits", "catalog", "faq", "footer", "header", "hero", "textImage"].sort(),
  );
});

test("the pages of every store stay, in their order, whatever is stored", () => {
  const stored = {
    pages: [
      { id: "about", title: "", slug: "Quiénes Somos" },
      { id: "home", sectionIds: ["hero", "footer"] },
      { id: "bodas", type: "custom", title: "Bodas", sectionIds: ["gone"] },
    ],
  };
  const { pages } = normalizePremiumBuilder(stored);
  expect(pages.map(({ id }) => id)).toEqual([...PAGES, "bodas"]);
  // The owner's order stays and the missing core sections are appended: "hero" and "footer" were
  // stored, so "header" and "catalog" come after them.
  expect(pages[0]?.sectionIds).toEqual(["hero", "footer", "header", "catalog"]);
  // An empty title counts as written by the owner and isn't replaced, whereas an empty slug would
  // be.
  expect(pages[2]).toMatchObject({ title: "", slug: "quienes-somos" });
  // The only listed section doesn't exist, so the list ends up empty and the page gets the three
  // core sections. The slug comes from the id.
  expect(pages[5]).toMatchObject({ slug: "bodas", sectionIds: ["header", "catalog", "footer"] });
});

test("what was read once stays as it is, whatever the rest of the store says later", () => {
  const brand = { name: "Café Luna", description: "Tostamos en Huila", typography: "classic", primaryColor: "#abc" };
  const document = normalizePremiumBuilder({ sections: { hero: { type: "hero" } } }, { brand, seo: { title: "Luna" } });
  expect(document.sections.hero?.settings).toMatchObject({ title: "Café Luna", subtitle: "Tostamos en Huila" });
  expect(document.theme).toMatchObject({ typography: "classic", palette: { primary: "#aabbcc" } });
  expect(document.pages[1]?.seo.title).toBe("Luna");
  // The round trip through JSON gives new objects, as loading from storage would, so the second
  // reading can't depend on having seen the same object before.
  const stored: unknown = JSON.parse(JSON.stringify(document));
  // The stored texts and the stored status "draft" win over the new brand name and over
  // `published: true`.
  expect(normalizePremiumBuilder(stored, { brand: { name: "Otra" }, published: true })).toEqual(document);
});

test("an unknown kind of section is a text with a picture; the header and the products come back", () => {
  const textImage = { type: "textImage", settings: { title: "Tostamos en Huila" } };
  // Neither "promo" nor "lost" has an id, so each takes the key it is stored under. Even `null`
  // becomes a section instead of being dropped.
  const { sections } = normalizePremiumBuilder({ sections: { textImage, promo: { type: "banner" }, lost: null } });
  expect(sections.promo).toMatchObject({ id: "promo", type: "textImage" });
  expect(sections.textImage?.settings).toMatchObject(textImage.settings);
  expect(Object.keys(sections).sort()).toEqual(["catalog", "footer", "header", "lost", "promo", "textImage"]);
});

test("an emptied menu is the usual one again, and older links still lead somewhere", () => {
  const read = (headerLinks: unknown) =>
    normalizePremiumBuilder({ navigation: { headerLinks } }).navigation.headerLinks;
  expect(read([])).toHaveLength(4);
  // A bare string becomes a link to the home page. A link with a `target` but no `kind` is read as
  // one to a section, on the home page unless it names another. The link without a label is
  // dropped.
  expect(read(["Inicio", { label: "Ofertas", target: "ofertas" }, { label: "" }])).toMatchObject([
    { id: "nav-1", kind: "page", targetPageId: "home", target: "home" },
    { kind: "section", targetPageId: "home", targetSectionId: "ofertas", target: "ofertas" },
  ]);
});

test("a colour or a style that doesn't exist is the usual one, not the store's", () => {
  const brand = { typography: "classic", primaryColor: "#123456" };
  const theme = normalizePremiumBuilderTheme(
    { typography: "comic", palette: { primary: "blue" }, radius: 90 },
    { brand },
  );
  // A wrong value still counts as chosen, so the brand isn't consulted: "comic" leads to the first
  // listed font and "blue" to the fixed black. A number is clamped instead, here from 90 to 32.
  expect(theme).toMatchObject({ typography: "system", radius: 32, palette: { primary: "#000000" } });
  expect(theme.designSystem.tokens.color.primary).toBe("#000000");
});

test("of saved sections with one name the first stays, and no more than twelve", () => {
  const saved = Array.from({ length: 14 }, (_, place) => ({ id: `s-${place}`, type: "text", label: `${place}` }));
  // There are sixteen records: a footer, fourteen different sections and a second "s-0" with
  // another label.
  const savedSections = [{ id: "pie", type: "footer" }, saved[0], { ...saved[0], label: "otra" }, ...saved.slice(1)];
  const { blocks } = normalizePremiumBuilder({ blocks: { savedSections } });
  // The footer and the repeated "s-0" are removed before the cut to twelve, so they take no places
  // and the labels "0" to "11" remain.
  expect(blocks.savedSections.map(({ label }) => label)).toEqual(saved.slice(0, 12).map(({ label }) => label));
  expect(blocks.savedSections[0]).toMatchObject({ category: "contenido", revision: 1, favorite: false });
});

// Unusable values are left out, so that the screen follows the others, while numbers out of range
// move to the nearest limit. `hidden: false` must survive, since it is a choice and not a missing
// value.
test.each([
  { stored: { columns: "", spacing: "wide", hidden: "sí" }, read: {} },
  { stored: { columns: 9, maxWidth: 100, hidden: false }, read: { columns: 4, maxWidth: 320, hidden: false } },
])("one kind of screen shows $stored as $read", ({ stored, read }) => {
  expect(normalizePremiumBreakpointOverride(stored)).toEqual(read);
});

test("a section that went its own way doesn't follow its saved one", () => {
  // `detached` wins over `synced`, so the two are never both true in the result. The definition is
  // found through `id`, one of three accepted names.
  expect(normalizePremiumComponentRef({ id: "promo", synced: true, detached: true })).toEqual({
    definitionId: "promo",
    revision: 1,
    synced: false,
    detached: true,
  });
  // Without an id there is no saved section to refer to, so there is no reference at all.
  expect(normalizePremiumComponentRef({ synced: true })).toBeUndefined();
});
