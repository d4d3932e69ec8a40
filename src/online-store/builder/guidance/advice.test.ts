/*
 * Exercises the designer's advice on small made-up shops: next steps, maturity, readiness for an
 * outside assistant, the code summary and the state of single sections. Each test builds a shop
 * with designShop, usually from changes joined by chain, and passes the shop or its builder to the
 * function under test. Expected values are exact ids, places and scores, so a new check or another
 * weight in the guidance code shows up here. The tests share no state, as each builds its own
 * shop.
 */
import { expect, test } from "vitest";
import { buildPremiumAiReadiness, measurePremiumEditorialWeight } from "./aiReadiness";
import { buildPremiumAssistantReport } from "./assistant";
import { buildPremiumMaturityStudio } from "./maturity";
import { buildPremiumSafeCodeSummary } from "./safeCode";
import { getPremiumSectionMaturity } from "./sectionMaturity";
import { addSections, chain, changePage, changeSettings, designShop, emptyShelf } from "./testing/designedShop";

test("the next steps come by weight, and each leads to its place", () => {
  const limit = changeSettings("catalog", { limit: 16 });
  const hiddenPage = changePage("about", { visible: false });
  // Two changes hold up publication or break the menu, one empties the search text and the empty
  // shelf leaves nothing to sell, so steps from several sources compete for the six places.
  const shop = designShop(chain(limit, hiddenPage, changePage("home", { seo: { description: "" } })), emptyShelf);
  const report = buildPremiumAssistantReport(shop, "catalog");
  expect(report).toMatchObject({ title: "Siguiente mejora recomendada", canPublish: false, suggestionCount: 6 });
  // The summary repeats the title of the first step, so it follows whatever the sort puts on top.
  expect(report.summary).toBe(report.suggestions[0]?.title);
  // Steps of equal weight keep the order in which the report gathers them: publication, missing
  // products, then quality. An empty page or target means that the step leads to the panel alone.
  expect(report.suggestions.map((step) => [step.id, step.panelId, step.pageId, step.targetId])).toEqual([
    ["publish:validation:pages_ready", "content", "about", ""],
    ["publish:validation:navigation_safe", "content", "", "menu"],
    ["catalog-products-empty", "content", "", ""],
    ["quality:home_seo_description", "seo", "home", "seo"],
    ["quality:product_limit_budget", "design", "home", "catalog"],
    ["quality:products_available", "content", "", ""],
  ]);
});

test("a section is advised on while it is selected", () => {
  const shop = designShop(
    chain(changeSettings("hero", { title: "Pan de masa" }), changeSettings("catalog", { limit: 0 })),
  );
  // The same shop is asked twice, so the selected id is the only thing that can change the answer.
  // "Pan de masa" is well below the 18 letters at which the hero advice stops.
  const has = (selectedId: string) =>
    buildPremiumAssistantReport(shop, selectedId).suggestions.some(({ id }) => id === "hero-title:hero");
  expect([has("hero"), has("catalog")]).toEqual([true, false]);
});

test("the maturity of a store grows with its pages, and its actions say what to add or where to go", () => {
  const bare = designShop(
    chain(
      changePage("contact-page", { visible: false }),
      changePage("policies-page", { visible: false }),
      changePage("encargos", { visible: false }),
      changeSettings("faq", {}, { visible: false }),
      changeSettings("hero", {}, { responsive: { mobile: { spacing: "compact" } } }),
    ),
  );
  const studio = buildPremiumMaturityStudio(bare);
  // Pillars are read by position: index 0 answers to the pages, index 1 to the device being
  // previewed.
  const scoreOf = (shop: typeof bare) => buildPremiumMaturityStudio(shop).pillars.map(({ score }) => score);
  expect(scoreOf(bare)[0]).toBe(75);
  expect(scoreOf(designShop())[0]).toBe(100);
  expect(studio.actions.map(({ id }) => id)).toContain("add-faq");
  // The copy changes the device mode and nothing else, which ties the ten extra points to it.
  const onPhone = { ...bare, builder: { ...bare.builder, deviceMode: "mobile" as const } };
  expect((scoreOf(onPhone)[1] ?? 0) - (scoreOf(bare)[1] ?? 0)).toBe(10);

  const nameless = buildPremiumMaturityStudio(designShop(changePage("home", { seo: { description: "" } })));
  expect(nameless.actions.find(({ id }) => id === "open-seo-home")).toMatchObject({ panelId: "seo", pageId: "home" });
});

test.each([
  [{}, "disabled"],
  [{ explicitConsent: true, privacyReviewApproved: true, costLimitApproved: true }, "ready_for_review"],
  [
    { explicitConsent: true, privacyReviewApproved: true, costLimitApproved: true, externalProviderEnabled: true },
    "review_required",
  ],
])("with %o an assistant of somebody else's is %s", (approvals, status) => {
  // With nothing approved, three required checks are pending, hence "disabled". The last row has
  // all three approvals and still ends in "review_required", because an enabled provider is looked
  // at first.
  expect(buildPremiumAiReadiness(designShop().builder, approvals).status).toBe(status);
});

test("a section on two pages is read twice", () => {
  const once = designShop(addSections("about", ["text"], { title: "Horno", text: "de leña" })).builder;
  const twice = changePage("contact-page", { sectionIds: ["header", "contact", "faq", "new-1", "footer"] })(once);
  // Both variants start from the same builder and differ by new-1 alone, so the other sections
  // cancel out. The 12 matches the 5 characters of "Horno" plus the 7 of "de leña" with its space.
  const before = changePage("contact-page", { sectionIds: ["header", "contact", "faq", "footer"] })(once);
  expect(measurePremiumEditorialWeight(twice) - measurePremiumEditorialWeight(before)).toBe(12);
});

test("an owner's code may be told how the pages are made, and nothing of the shop's goods or people", () => {
  const { structure, ...summary } = buildPremiumSafeCodeSummary(designShop().builder, "hero");
  expect(structure).toMatchObject({
    activePage: { id: "home" },
    selected: { id: "hero", type: "hero", visible: true },
  });
  expect(summary.snippets.every(({ executable, copyable }) => !executable && !copyable)).toBe(true);
  // Without a selected id, the summary must say null and not fall back on some section.
  expect(buildPremiumSafeCodeSummary(designShop().builder).structure.selected).toBeNull();
});

test.each([
  [
    "a cover with a picture alone",
    "hero",
    { label: "Pan", settings: { title: "Café", subtitle: "", text: "", imageUrl: "https://a.co/b.webp", altText: "" } },
    4,
    6,
  ],
  ["thirty products", "catalog", { settings: { limit: 30 } }, 3, 5],
  ["twenty-four products", "catalog", { settings: { limit: 24 } }, 4, 5],
  ["the whole shop, page by page", "catalog", { settings: { limit: 0, paginationMode: "pages" } }, 4, 5],
  ["the whole shop at once", "catalog", { settings: { limit: 0, paginationMode: "none" } }, 3, 5],
  ["a hidden list of questions", "faq", { visible: false }, 2, 3],
  ["a divider", "divider", {}, 2, 2],
] as const)("%s is as far as its checks say", (_, type, changes, completeCount, totalCount) => {
  const { builder } = designShop(addSections("home", [type]));
  // The added section goes by the id new-1. Some rows have no settings key, so the "in" test
  // supplies an empty object for them, while visibility and label travel in the third argument.
  const section = changeSettings("new-1", "settings" in changes ? changes.settings : {}, changes)(builder).sections[
    "new-1"
  ];
  const maturity = section && getPremiumSectionMaturity(section, builder);
  // The score is worked out from the two counts: 4 of 6 gives 67, 3 of 5 gives 60 and 2 of 2 gives
  // 100.
  expect(maturity).toMatchObject({ completeCount, totalCount, score: Math.round((completeCount / totalCount) * 100) });
});
