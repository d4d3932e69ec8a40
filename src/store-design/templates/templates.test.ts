/*
 * Tests packs and page templates on a default shop, from the listing to the changed document. The
 * shop is built once and shared by the tests, which works because the functions return new
 * documents and leave it as it is. Several tests rely on that by comparing results with the
 * original shop.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../builderDocument";
import { findPremiumSection, getPremiumBuilderPage } from "../documentPages";
import { createPremiumBuilderPage } from "../editing/pages";
import { applyPremiumPageTemplate, listPremiumPageTemplates, previewPremiumPageTemplate } from "./applyPageTemplate";
import { applyPremiumSectionPack, getPremiumSectionPack, listPremiumSectionPacks } from "./sectionPacks";

const shop = normalizePremiumBuilder({});
const homeIds = (document: PremiumBuilder) => getPremiumBuilderPage(document, "home").sectionIds;

// The first two rows name a page; the last two leave it out and so use the active one, which is
// the home page here. The spaces around "faq" show that they don't affect the search.
test.each([
  [
    { pageId: "home" },
    "home-premium-start sales-conversion-stack brand-story-stack trust-policy-stack contact-lead-stack",
  ],
  [{ pageId: "about" }, "brand-story-stack"],
  [{ category: "venta" }, "sales-conversion-stack"],
  [{ query: " faq " }, "sales-conversion-stack trust-policy-stack"],
])("for %o the packs are %s", (filter, ids) => {
  expect(listPremiumSectionPacks(shop, filter).map(({ id }) => id)).toEqual(ids.split(" "));
});

test("a page of the owner's own gets no packs and no template", () => {
  // The new page also becomes the active one, so the calls below need no page id.
  const own = createPremiumBuilderPage(shop, { title: "Encargos" });
  expect(listPremiumSectionPacks(own)).toEqual([]);
  expect(listPremiumPageTemplates(own)).toEqual([]);
  expect(getPremiumSectionPack(own, "home-premium-start")).toBeUndefined();
  // Checks for the same object, as an equal copy would hide that work was done for nothing.
  expect(applyPremiumSectionPack(own, "home-premium-start")).toBe(own);
});

test("a pack adds new sections before the footer, each time it is applied", () => {
  const once = applyPremiumSectionPack(shop, "home-premium-start");
  // The shop already has a hero, benefits and a catalog, so the new sections get the suffix 2 and
  // the old ones stay.
  expect(homeIds(once).slice(-4)).toEqual(["hero-2", "benefits-2", "catalog-2", "footer"]);
  expect(findPremiumSection(once, "hero-2")).toMatchObject({
    label: "Hero editorial premium",
    settings: { title: "Compra productos seleccionados con atencion directa" },
  });
  expect(findPremiumSection(once, "catalog-2")).toMatchObject({
    settings: { limit: 12, cardStyle: "elevated" },
    responsive: { desktop: { columns: 3 }, mobile: { columns: 2, spacing: "compact" } },
  });
  // Three sections are added per application, so two applications make six.
  expect(homeIds(applyPremiumSectionPack(once, "home-premium-start"))).toHaveLength(homeIds(shop).length + 6);
});

test("a template's preview says what its application then does", () => {
  // The preview ignores the spaces around the id. The nine sections are the two that the template
  // describes and the seven that it names by id.
  expect(previewPremiumPageTemplate(shop, "home", " home-conversion ")).toMatchObject({
    impact: { finalSectionCount: 9, createsSections: 2, reusesSections: 7, seoTitleChanges: true },
    removedSections: [{ id: "hero", label: "Portada principal", order: 2 }],
  });
  const changed = applyPremiumPageTemplate(shop, "home", "home-conversion");
  expect(homeIds(changed)).toEqual([
    ...["header", "announcement", "hero-2", "benefits", "categories", "featuredProducts", "catalog", "contact"],
    "footer",
  ]);
  // The old hero leaves the page but stays in the document, with its contents unchanged.
  expect(changed.sections.hero).toEqual(shop.sections.hero);
  expect(getPremiumBuilderPage(changed, "home").seo.title).toBe("Tienda online premium");
  const named = applyPremiumPageTemplate(shop, "home", "home-conversion", "Luz del Sur");
  expect(getPremiumBuilderPage(named, "home").seo.title).toBe("Tienda online premium | Luz del Sur");
  // Unlike the preview, the application takes the id literally, so with spaces it finds no
  // template and returns the document untouched.
  expect(applyPremiumPageTemplate(shop, "home", " home-conversion ")).toBe(shop);
  expect(previewPremiumPageTemplate(shop, "about", "home-conversion")).toBeUndefined();
});

test("a hidden section that a template shows again is seen on every page", () => {
  const { categories } = shop.sections;
  const hidden = normalizePremiumBuilder({
    ...shop,
    sections: { ...shop.sections, categories: { ...categories, visible: false } },
  });
  const changed = applyPremiumPageTemplate(hidden, "products", "products-selling-page");
  // Visibility belongs to the section and not to the page, so showing it for the products page
  // shows it wherever else it is used.
  expect(changed.sections.categories?.visible).toBe(true);
  // Applying a template also makes its page the active one.
  expect(changed.activePageId).toBe("products");
});
