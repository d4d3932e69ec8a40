/*
 * Follows a store's design from the editor to its visitors: a document is published, copied into
 * the store configuration, and turned into the public configuration. The tests build on one shared
 * starting document and configuration, so they rely on operations that return changed copies
 * instead of altering their input. Some search the public configuration as JSON text, which finds
 * a private text wherever it ended up. The last ones check addresses, link targets and the fixed
 * fingerprints of stores without designed pages.
 */
import { expect, test } from "vitest";
import { fingerprintPayload } from "../../core/rules/fingerprint";
import { normalizePremiumBuilder, type PremiumBuilder } from "../builderDocument";
import { normalizePremiumBuilderSection } from "../builderSection";
import { sanitizePremiumPublicHref } from "../publicBuilder";
import { buildPublicPremiumStoreConfig } from "../publicConfig";
import { normalizePremiumStoreConfig } from "../storeConfig";
import { createPremiumBuilderPage, updatePremiumBuilderPage } from "./pages";
import { publishPremiumBuilder, syncPremiumConfigFromBuilder } from "./publication";
import { duplicatePremiumSection, removePremiumSectionFromPage } from "./sections";

/**
 * There is no publicSlug here, so the public address has to come from the name: "Luna" gives
 * /tienda/luna below.
 */
const store = { name: "Luna" };
const opened = { enabled: true, published: true, noindex: false };
const empty = normalizePremiumStoreConfig(opened, store);
/**
 * Normalizing nothing gives the document that a new store starts with. It already meets all
 * publishing requirements, which the first test relies on.
 */
const shop = normalizePremiumBuilder(undefined, {}, store);

/**
 * Merges the new settings over the present ones, so settings that aren't named keep their values.
 * The cover test needs this: its second change leaves the old imageAsset in place. The id is
 * passed explicitly to keep the section's id equal to its key.
 */
function changeSettings(document: PremiumBuilder, id: string, settings: object): PremiumBuilder {
  const section = document.sections[id];
  const changed = normalizePremiumBuilderSection({ ...section, id, settings: { ...section?.settings, ...settings } });
  return { ...document, sections: { ...document.sections, [id]: changed } };
}

test("a store is published once its main pages are there", () => {
  const published = publishPremiumBuilder(
    { ...shop, activePageId: "about" },
    { publishedAt: "2026-03-05T12:00:00.000Z" },
  );
  // The document was open on "about". Publishing puts the active page back to "home".
  expect(published).toMatchObject({ ok: true, builder: { activePageId: "home" } });
  // The version is "builder-" and the given time in milliseconds, so a fixed time makes it
  // predictable.
  expect(published.builder.publish).toMatchObject({ status: "published", version: "builder-1772712000000" });
  // One page more than the four in MAIN_PAGES: all public pages are recorded, not just the
  // required ones.
  expect(published.builder.publish.publishedPageIds).toHaveLength(5);

  const hidden = updatePremiumBuilderPage(shop, "about", { visible: false });
  const refused = publishPremiumBuilder(hidden);
  expect(refused).toMatchObject({ ok: false, builder: hidden });
  const missing = refused.validation.items.filter(({ complete }) => !complete);
  // Hiding one page fails two requirements: "about" is no longer among the public pages, and the
  // menu no longer passes its link check.
  expect(missing.map(({ id }) => id)).toEqual(["pages_ready", "navigation_safe"]);
});

test("what the owner emptied on the cover is gone from the rest of the store too", () => {
  const photo = (name: string) => ({ path: `${name}.webp`, url: `https://fotos.example/${name}.webp` });
  // The asset has the same url as imageUrl. Only then does the sync take it over as coverAsset.
  const cover = { title: "Café", subtitle: "De Huila", imageUrl: photo("a").url, imageAsset: photo("a") };
  const first = syncPremiumConfigFromBuilder(empty, changeSettings(shop, "hero", cover));
  expect(first.hero).toMatchObject({ title: "Café", subtitle: "De Huila" });
  expect(first.brand).toMatchObject({ coverImageUrl: photo("a").url, coverAsset: { path: "a.webp" } });

  const builder = first.builder ?? shop;
  const second = syncPremiumConfigFromBuilder(
    first,
    changeSettings(builder, "hero", { subtitle: "", imageUrl: photo("b").url }),
  );
  // The title wasn't part of the second change and stays, while the emptied subtitle replaces "De
  // Huila" instead of falling back to it.
  expect(second.hero).toMatchObject({ title: "Café", subtitle: "" });
  // The section still holds the asset of photo "a", but imageUrl is now that of "b". The urls
  // differ, so coverAsset becomes null and the old photo isn't kept beside the new one.
  expect(second.brand).toMatchObject({ coverImageUrl: photo("b").url, coverAsset: null });
});

test("of two covers the rest of the store has the one that visitors see", () => {
  // The order matters: the copy is made first, so only the original "hero" gets the January title.
  // The copy has the id "hero-2" and stands right after it.
  const withOld = changeSettings(duplicatePremiumSection(shop, "hero"), "hero", { title: "Ofertas de enero" });
  const hero = normalizePremiumBuilderSection({ ...withOld.sections.hero, visible: false });
  const both = { ...withOld, sections: { ...withOld.sections, hero } };
  const config = syncPremiumConfigFromBuilder(empty, changeSettings(both, "hero-2", { title: "Ofertas de marzo" }));
  expect(config.hero.title).toBe("Ofertas de marzo");
  // The hidden cover is still in the document, so its title has to be left out when the public
  // configuration is built.
  expect(JSON.stringify(buildPublicPremiumStoreConfig(config, store))).not.toContain("enero");
});

test("the rest of the store has the order, the colours and the texts of the first page", () => {
  // No other page lists the cover, so it is hidden but stays among the document's sections. The
  // flags checked below therefore have to follow what the home page shows, not what the document
  // contains.
  const document = removePremiumSectionFromPage(shop, "hero");
  const theme = { ...document.theme, palette: { ...document.theme.palette, primary: "#aa0000" } };
  const pages = updatePremiumBuilderPage(document, "home", { seo: { title: "Luna en línea" } }).pages;
  const config = syncPremiumConfigFromBuilder(empty, { ...document, theme, pages });
  expect(config.brand).toMatchObject({ primaryColor: "#aa0000", colors: { primary: "#aa0000" } });
  expect(config.seo.title).toBe("Luna en línea");
  expect(config.sections).toMatchObject({ hero: false, contact: true });
  expect(config.sections.enabledSections).not.toContain("hero");
});

test("nothing that the owner hides stands in the published file", () => {
  // The first three titles must disappear. The title "visible" is the counterpart that must
  // remain, so that an empty result can't pass the test.
  const texts = { hero: "SECRETO-1", faq: "SECRETO-2", policies: "SECRETO-3", textImage: "visible" };
  let document = Object.entries(texts).reduce((all, [id, title]) => changeSettings(all, id, { title }), shop);
  // The new page is public at this moment, so its id, made from the title, enters
  // publishedPageIds. Hiding it afterwards leaves a list that still names it, and that id mustn't
  // come through either.
  document = publishPremiumBuilder(createPremiumBuilderPage(document, { title: "SECRETO-8" })).builder;
  expect(document.publish.publishedPageIds).toContain("SECRETO-8");
  document = updatePremiumBuilderPage(document, "SECRETO-8", { visible: false });
  // Sections are removed from the active page, which publishing has just set to "home".
  document = removePremiumSectionFromPage(document, "hero");
  document = updatePremiumBuilderPage(document, "contact-page", { visible: false, title: "SECRETO-4" });
  document = updatePremiumBuilderPage(document, "policies-page", { visible: false });
  const savedSections = [{ type: "text", label: "SECRETO-5" }];
  const config = {
    ...syncPremiumConfigFromBuilder(empty, { ...document, blocks: { savedSections: [] } }),
    audit: { approvedBy: "SECRETO-6" },
    testimonials: [{ name: "SECRETO-7", visible: false }],
  };
  // The saved section is added after the sync, so it hasn't been through
  // normalizePremiumStoreConfig and reaches the public step exactly as written here.
  const stored = { ...config, builder: { ...config.builder, blocks: { savedSections } } };
  const published = buildPublicPremiumStoreConfig(stored, store);
  const text = JSON.stringify(published);
  // With the g flag, match returns all hits or null, so a failure names each text that leaked.
  expect(text.match(/SECRETO-./g)).toBeNull();
  expect(text).toContain("visible");

  const read = normalizePremiumBuilder(JSON.parse(text).builder);
  // "contact-page" is hidden here although publishing requires it. The public configuration is
  // still built, with the three pages that remain.
  expect(read.pages.filter(({ visible }) => visible).map(({ id }) => id)).toEqual(["home", "products", "about"]);
  expect(read.theme).toEqual(document.theme);
  expect(published.builderPublicRoutes).toMatchObject({ basePath: "/tienda/luna", routeCount: 3 });
  expect(published.builderPublicRoutes?.routes[2]).toMatchObject({ publicPath: "/tienda/luna/nosotros" });
});

test("pages that are still being designed stay with their owner until the online store opens", () => {
  const config = syncPremiumConfigFromBuilder(empty, changeSettings(shop, "hero", { title: "Abrimos en mayo" }));
  // The changes are spread last, so each case below switches one flag and keeps the other two
  // open.
  const publish = (changes: object) => JSON.stringify(buildPublicPremiumStoreConfig({ ...config, ...changes }, store));
  // Shows that the title is public while the store is open. Without this, the checks in the loop
  // would prove nothing.
  expect(publish({})).toContain("Abrimos en mayo");
  // Each flag is enough by itself to keep the design private. The sync has also copied the title
  // into the hero part of the configuration, so a null builder alone wouldn't satisfy the first
  // check.
  for (const closed of [{ enabled: false }, { published: false }, { noindex: true }]) {
    expect(publish(closed)).not.toContain("Abrimos en mayo");
    expect(publish(closed)).toContain('"builder":null');
  }
});

test("what a new section says from the start is public as its owner saw it on the canvas", () => {
  // Only the type is given, so everything else in these sections comes from normalizing. The
  // public document has to carry those starting contents unchanged.
  const [text, layout] = ["text", "layout"].map((type) => normalizePremiumBuilderSection({ type }));
  const pages = shop.pages.map((page) => ({ ...page, sectionIds: ["header", "text", "layout", "catalog", "footer"] }));
  const builder = { ...shop, pages, sections: { ...shop.sections, text, layout } };
  const published = normalizePremiumBuilder(buildPublicPremiumStoreConfig({ ...opened, builder }, store).builder);
  expect(published.sections).toMatchObject({ text, layout });
});

test("a hidden header stays hidden for visitors", () => {
  const header = normalizePremiumBuilderSection({ ...shop.sections.header, visible: false });
  const builder = { ...shop, sections: { ...shop.sections, header } };
  const published = buildPublicPremiumStoreConfig({ ...opened, builder }, store);
  // The public builder is normalized again before the check, so the hidden state has to survive
  // being read back, too.
  expect(normalizePremiumBuilder(published.builder).sections.header?.visible).toBe(false);
});

test("two pages with one address are found before search engines find them", () => {
  // The capital letter makes no difference: the address still collides with that of the products
  // page.
  const document = updatePremiumBuilderPage(shop, "about", { slug: "Productos" });
  const { builderPublicRoutes } = buildPublicPremiumStoreConfig(
    { ...opened, builder: document },
    { ...store, publicSlug: "la-luna" },
  );
  // A publicSlug in the store's record takes precedence over the name.
  expect(builderPublicRoutes).toMatchObject({ storeSlug: "la-luna", allPrepared: false });
  expect(builderPublicRoutes?.routes[2]?.reasons).toContain("duplicate_path");
});

// A path with one segment is kept, one with two is not. Two leading slashes look like a path, but
// browsers read them as another host. Spaces around an address are trimmed.
test.each([
  { href: "#premium-products", published: "#premium-products" },
  { href: " https://luna.example/x ", published: "https://luna.example/x" },
  { href: "/politicas", published: "/politicas" },
  { href: "/luna/politicas", published: "" },
  { href: "//luna.example", published: "" },
  { href: "javascript:alert(1)", published: "" },
])("a button to $href leads to '$published'", ({ href, published }) => {
  expect(sanitizePremiumPublicHref(href)).toBe(published);
});

test("stores without designed pages are published letter by letter as before: nobody has to send them again", () => {
  const sign = (config: unknown, record: object) =>
    fingerprintPayload(buildPublicPremiumStoreConfig(config, { name: "Sol", ...record }));
  // The expected values are fixed on purpose. If one changes, the public configuration of such
  // stores has changed, and they would have to be sent again.
  expect(sign(undefined, {})).toBe("payload:1jbxgg80vaqra9:1uz");
  const config = { enabled: true, testimonials: [{ name: "Ana" }] };
  expect(sign(config, { city: "Cali", whatsapp: "310" })).toBe("payload:1vvtd1b1cgyqq3:1xt");
});
