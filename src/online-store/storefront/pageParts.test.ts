/*
 * Checks which parts a storefront page ends up with, and which classes a section gets for each
 * kind of screen. The page cases pass a partial config through the normalizer and then
 * `listPageParts`, and compare the outcome as one string, so order counts as much as presence. The
 * class cases call `getSectionResponsiveClasses` directly.
 */
import { expect, test } from "vitest";
import { normalizePremiumStoreConfig } from "../../store-design/storeConfig";
import { getSectionResponsiveClasses } from "./builderSections/SectionFrame";
import { listPageParts } from "./pageParts";

const isOn = { hero: true, catalog: true, enabledSections: ["hero", "catalog"] };

function listParts(config: object, pageId = "home"): string {
  const store = normalizePremiumStoreConfig(config);
  // Parentheses mark the keys of sections that every store has, while bare words are ids of
  // designed sections. "(hero) (catalog)" therefore proves the fallback, and "hero faq catalog" a
  // designed page.
  return listPageParts(store, store.builder, pageId)
    .map((part) => (typeof part === "string" ? `(${part})` : part.id))
    .join(" ");
}

/**
 * `id` must equal the case's `pageId`, or the designed sections land on another page than the one
 * listed.
 */
const design = (sectionIds: string[], sections: Record<string, object>, id = "home") => ({
  builder: { pages: [{ id, type: id === "home" ? "home" : "custom", sectionIds }], sections },
});
/**
 * Five widgets exceed the limit of three, so w4 and w5 drop out, while the text after them stays
 * because only widgets are counted.
 */
const widgets = Object.fromEntries([1, 2, 3, 4, 5].map((id) => [`w${id}`, { type: "programmableWidget" }]));

test.each<[what: string, config: object, pageId: string, parts: string]>([
  [
    "a store without designed pages has its place and its contacts once",
    { sections: { socialCarousel: false, location: true, testimonials: false, policies: false } },
    "home",
    "(hero) (categories) (featuredProducts) (catalog) (location)",
  ],
  [
    "without a place, its contacts stand by themselves",
    { sections: { enabledSections: ["contact", "hero"], sectionOrder: ["contact"] } },
    "home",
    "(contact) (hero) (catalog)",
  ],
  [
    "the store's switches rule its first page",
    {
      sections: isOn,
      ...design(["hero", "policies", "faq"], {
        policies: { type: "policies" },
        faq: { type: "faq" },
        hero: { type: "hero" },
      }),
    },
    "home",
    "hero faq catalog",
  ],
  [
    "and no other page",
    {
      sections: isOn,
      ...design(["policies", "contact"], { policies: { type: "policies" }, contact: { type: "contact" } }, "ayuda"),
    },
    "ayuda",
    "policies contact",
  ],
  [
    "a phone bears three of the owner's own programs",
    design(["w1", "w2", "w3", "w4", "w5", "adios"], { ...widgets, adios: { type: "text" } }, "juegos"),
    "juegos",
    "w1 w2 w3 adios",
  ],
  [
    "a page of which nothing is shown has what every store has",
    { sections: isOn, ...design(["nota"], { nota: { type: "text", visible: false } }, "vacia") },
    "vacia",
    "(hero) (catalog)",
  ],
])("%s", (_, config, pageId, parts) => {
  expect(listParts(config, pageId)).toBe(parts);
});

// The second case names mobile first but expects the tablet's class first: the order of the keys
// doesn't matter.
test.each([
  [{}, ""],
  [{ mobile: { hidden: true }, tablet: { hidden: true } }, "md:max-lg:hidden max-md:hidden"],
  [{ desktop: { hidden: true }, mobile: { spacing: "compact" } }, "lg:hidden max-md:*:py-6!"],
  [{ tablet: { spacing: "balanced", columns: 2 } }, "premium-tablet-columns"],
])("each kind of screen has what is set for it: %j", (set, classes) => {
  // Fills in the screens that a case leaves out.
  const responsive = { desktop: {}, tablet: {}, mobile: {}, ...set };
  expect(getSectionResponsiveClasses(responsive as never)).toBe(classes);
});
