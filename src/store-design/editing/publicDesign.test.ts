/*
 * Checks that buyers keep seeing the published design while the owner works on a draft. A stored
 * configuration is opened with read, altered by redesign or publish, and passed through
 * keepPublicPremiumDesign together with what was stored before. What buyers get is then compared
 * as text through publicText. Each save has to be given the result of the previous one, since the
 * published design is carried along from there.
 */
import { expect, test } from "vitest";
import { readFields } from "../../../backend/firestore/incomingValues";
import { encodeFields } from "../../../backend/firestore/values";
import type { Fields } from "../../core/rules/cloudValues";
import { getStoreLogoUrl } from "../../core/rules/storeLogo";
import { layChanges } from "../../store-settings/layChanges";
import { normalizePremiumBuilder, type PremiumBuilder } from "../builderDocument";
import { buildPublicPremiumStoreConfig } from "../publicConfig";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../storeConfig";
import { getPremiumStoreSummary } from "../storeSummary";
import { designSampleStore } from "../testing/designStore";
import { createPremiumBuilderPage, updatePremiumBuilderPage } from "./pages";
import { publishPremiumBuilder, syncPremiumConfigFromBuilder } from "./publication";
import { keepPublicPremiumDesign } from "./publicDesign";

const store = { name: "Luna" };
/**
 * Opens a stored configuration in its normalized form, as the starting point for the next change.
 */
const read = (stored: unknown) => normalizePremiumStoreConfig(stored, store);
/**
 * Comparing the whole text also catches a draft value that turns up in an unexpected place.
 */
const publicText = (stored: unknown) => JSON.stringify(buildPublicPremiumStoreConfig(stored, store));

/** Changes a colour and a search text, and adds a page. */
function redesign(config: PremiumStoreConfig, mark: string): PremiumStoreConfig {
  // The mark ends up in the search title of the home page and in the title of a new page, so a
  // leaked draft can be found by its word. The changed colour covers the theme as well.
  let document = config.builder as PremiumBuilder;
  document = { ...document, theme: { ...document.theme, palette: { ...document.theme.palette, primary: "#ab12cd" } } };
  document = updatePremiumBuilderPage(document, "home", { seo: { title: mark } });
  return syncPremiumConfigFromBuilder(config, createPremiumBuilderPage(document, { title: mark }));
}

/**
 * Publishes the draft and opens the store. The random version keeps two publications in one test
 * apart.
 */
function publish(config: PremiumStoreConfig): PremiumStoreConfig {
  const { ok, builder } = publishPremiumBuilder(config.builder as PremiumBuilder, { version: `v${Math.random()}` });
  expect(ok).toBe(true);
  return { ...config, enabled: true, published: true, noindex: false, builder };
}

test.each([
  { before: "was published before drafts were kept apart", stored: designSampleStore() as Fields },
  { before: "has never opened", stored: { ...designSampleStore(), published: false } as Fields },
  { before: "has no pages yet", stored: { brand: { slogan: "De siempre" } } as Fields },
  { before: "has nothing", stored: {} as Fields },
])("buyers see no draft of a store that $before until it is published", ({ stored }) => {
  // Taken from the stored values before anything is opened, so it is the yardstick for each later
  // save.
  const before = publicText(stored);
  // The empty builder only counts if the stored values have none, as the spread behind it
  // overrides it.
  const opened = read({ builder: {}, ...stored });
  const saved = keepPublicPremiumDesign(redesign(opened, "BORRADOR"), stored, store);
  expect(publicText(saved)).toBe(before);
  // A second draft is saved on top of the first. The public design must come from the earlier
  // save, whose own pages are already a draft.
  const savedAgain = keepPublicPremiumDesign(redesign(read(saved), "OTRO"), saved, store);
  expect(publicText(JSON.parse(JSON.stringify(savedAgain)))).toBe(before);

  const published = keepPublicPremiumDesign(publish(read(savedAgain)), savedAgain, store);
  expect(publicText(published)).toContain("OTRO");
  expect(publicText(published)).toContain("#ab12cd");
  // After a publication, the new design is the one to be kept, no longer the one from the start.
  const later = keepPublicPremiumDesign(redesign(read(published), "BORRADOR"), published, store);
  expect(publicText(later)).toBe(publicText(published));
});

test.each([{ version: "builder-1" }, {}])(
  "a logo that the owner only saved stays a draft, though the pages are as they were (%o)",
  (publish) => {
    // Only the brand differs from what is stored; the builder is the same and still says
    // "published". The save has to notice the brand and turn the status into "draft", with or
    // without a version.
    const sample = designSampleStore();
    const stored = { ...sample, builder: { ...sample.builder, publish: { status: "published", ...publish } } };
    const brand = { ...stored.brand, logoUrl: "https://fotos.example/nuevo.png", slogan: "BORRADOR" };
    const premiumStoreConfig = keepPublicPremiumDesign(read({ ...stored, brand }), stored, store);
    expect(premiumStoreConfig).toMatchObject({ brand, builder: { publish: { status: "draft" } } });
    expect(publicText(premiumStoreConfig)).toBe(publicText(stored));
    // Other readers of the configuration, such as the logo and the summary, must not show the
    // draft either.
    expect(getStoreLogoUrl({ premiumStoreConfig })).toBe("");
    expect(getPremiumStoreSummary({ premiumStoreConfig }).title).toBe(stored.seo.title);
  },
);

test("two people save at the same time, and buyers see the design that one of them published", () => {
  /** Returns the value as the cloud does, which changes the order of its members. */
  const load = (value: unknown): unknown => {
    // Lists keep their order, since it has a meaning; only the names within records are sorted.
    if (Array.isArray(value)) return value.map(load);
    if (typeof value !== "object" || value === null) return value;
    return Object.fromEntries(
      Object.entries(value)
        .sort()
        .map(([name, member]) => [name, load(member)]),
    );
  };
  // Saves and loads in one step, so that each later save starts from values in the order of the
  // cloud.
  const keep = (config: PremiumStoreConfig, before: Fields) =>
    load(keepPublicPremiumDesign(config, before, store)) as Fields;
  const first = keep(publish(designSampleStore()), {});
  // Starts once from a design that was just published and once from one with a newer draft on top,
  // as the stored values differ between the two.
  for (const stored of [first, keep(redesign(read(first), "ANTES"), first)]) {
    const published = keep(publish(redesign(read(stored), "PUBLICADO")), stored);
    const draft = keep(redesign(read(stored), "BORRADOR"), stored);
    // Either save may be the later one, so the changes are laid over each other in both orders,
    // with the same stored state between them.
    for (const both of [layChanges(published, stored, draft), layChanges(draft, stored, published)]) {
      expect(publicText(both)).toBe(publicText(published));
    }
  }
});

test("whether the store is open counts at once, whatever is being designed", () => {
  // Closing the store isn't part of the design: it takes effect although a draft is waiting, and
  // buyers then get no builder at all.
  const saved = keepPublicPremiumDesign(redesign(designSampleStore(), "BORRADOR"), designSampleStore(), store);
  expect(buildPublicPremiumStoreConfig({ ...saved, enabled: false }, store)).toMatchObject({
    enabled: false,
    builder: null,
  });
});

test("what the owner keeps for later isn't kept twice", () => {
  // The published design is stored as JSON text next to the draft. The library stays in the draft
  // only, because buyers have no use for it.
  const { publishedDesign, builder } = keepPublicPremiumDesign(designSampleStore(), designSampleStore(), store);
  expect(builder).toMatchObject({ blocks: { savedSections: [{ id: "ayuda" }] } });
  expect(JSON.parse(String(publishedDesign)).builder).toMatchObject({ blocks: { savedSections: [] } });
});

test("boxes within boxes get to the cloud and back, in the draft, in the owner's library and in what buyers see", () => {
  const text = { id: "t", nodeType: "element", kind: "text", props: { text: "Al fondo" } };
  // Wraps the text in six containers, one inside the other, starting from the innermost.
  const boxes = Array.from({ length: 6 }).reduce(
    (inner: object) => ({ nodeType: "container", mode: "flex", children: [inner] }),
    text,
  );
  const settings = { layoutTree: [{ nodeType: "section", children: [boxes] }] };
  const section = { id: "deep", type: "layout", settings };
  const stored = designSampleStore();
  const builder = normalizePremiumBuilder({
    ...stored.builder,
    sections: { ...stored.builder?.sections, deep: section },
    blocks: { savedSections: [{ ...section, savedAt: "2026-03-01T12:00:00.000Z" }] },
  });
  // The text is found once in the section and once in the library, so normalizing has cut off
  // neither of the deep trees.
  expect(JSON.stringify(builder).match(/Al fondo/g)).toHaveLength(2);
  // The section has to be listed on a page, or buyers wouldn't get to see it.
  const home = builder.pages.map((page) =>
    page.id === "home" ? { ...page, sectionIds: [...page.sectionIds, "deep"] } : page,
  );
  const opened = publish({ ...stored, builder: { ...builder, pages: home } });
  // Shows that the depth matters: encoded as it is, the configuration can't be read back.
  expect(() => readFields(encodeFields({ premiumStoreConfig: { ...opened } }))).toThrow("nested deeper");

  const premiumStoreConfig = keepPublicPremiumDesign(opened, stored, store);
  // The same design passes once it has been through keepPublicPremiumDesign; a throw here would
  // fail the test.
  readFields(encodeFields({ premiumStoreConfig }));
  // Reading it again restores the full tree, so the stored form loses nothing.
  expect(read(JSON.parse(JSON.stringify(premiumStoreConfig))).builder).toEqual(opened.builder);
  const later = keepPublicPremiumDesign(redesign(read(premiumStoreConfig), "BORRADOR"), premiumStoreConfig, store);
  expect(publicText(later)).toContain("Al fondo");
});
