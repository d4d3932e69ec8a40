/*
 * Checks the quality, health and search audits, their scales and the publish review built for the
 * owner. A finished store with nothing pending serves as the baseline, and most tests spoil it in
 * one or more ways and compare the ids, places or scores that result. Because the baseline is
 * clear in all three audits, whatever turns up comes from the change under test. If an audit gains
 * a check, the baseline must be made to meet it first, or many of these expectations shift
 * together.
 */
import { expect, test } from "vitest";
import { gradePremiumHealth, gradePremiumQuality, gradePremiumSeoAccessibility } from "./auditScales";
import { buildPremiumHealthCheck } from "./healthCheck";
import { buildPremiumPublishReview } from "./publishReview";
import { buildPremiumQualityAudit } from "./qualityAudit";
import { buildPremiumSeoAccessibilityAudit } from "./seoAudit";
import { addSections, chain, changePage, changeSettings, designShop, emptyShelf } from "./testing/designedShop";

/**
 * Has to be long enough for the description checks of both the quality and the search audit, as
 * the row for the finished store expects neither.
 */
const DESCRIPTION = "Pan de masa madre, recién hecho cada mañana en Chapinero y llevado a su casa antes del desayuno.";
/**
 * Keeps the order of the checks, so the comparisons below also fail when an audit lists them in
 * another order.
 */
const listIds = (checks: { id: string }[]) => checks.map(({ id }) => id);

const finished = chain(
  changePage("home", { seo: { title: "Luz del Sur | Panadería en Chapinero", description: DESCRIPTION } }),
  changeSettings("featuredProducts", { limit: 8 }),
  changeSettings("catalog", { limit: 12 }),
  changeSettings("categories", { text: "Del horno, de la nevera y de la despensa de la casa." }),
);

/**
 * Both colours nearly vanish on white: by the WCAG formula the text reaches about 1.2 to 1 and the
 * yellow about 1.1 to 1, where normal text needs 4.5 to 1.
 */
const whiteText = { text: "#eeeeee", primary: "#ffff00", background: "#ffffff" };

// After the name and the change, each row lists the ids pending in the quality, health and search
// audits, in that order. One flaw may show in several audits under different ids, or in one alone,
// as poor contrast does.
test.each([
  ["a finished store", finished, [], [], []],
  [
    "one with short search texts",
    changePage("home", { seo: { title: "Luz", description: "Pan" } }),
    ["home_seo_title", "home_seo_description"],
    [],
    ["seo-title-length", "seo-description-length"],
  ],
  [
    "one that can't be read",
    (builder) => ({ ...builder, theme: { ...builder.theme, palette: { ...builder.theme.palette, ...whiteText } } }),
    ["text_contrast", "primary_contrast"],
    [],
    [],
  ],
  [
    "one with too many products in a row",
    changeSettings("catalog", { limit: 24 }),
    ["product_limit_budget"],
    ["product-grid-budget"],
    [],
  ],
  [
    "one with too long a first page",
    addSections("home", ["text", "divider", "spacer"]),
    ["section_budget"],
    ["visible-home-sections-budget"],
    [],
  ],
  [
    "one whose cover says nothing",
    changeSettings("hero", { title: "Pan", primaryCta: "Ver" }),
    ["hero_title"],
    ["main-hero-readable"],
    ["cta-labels"],
  ],
  [
    "one with two pages at an address",
    (builder) => ({
      ...builder,
      pages: builder.pages.map((page) => (page.id === "products" ? { ...page, slug: "nosotros" } : page)),
    }),
    ["unique_slugs"],
    ["page-slugs-ready"],
    [],
  ],
] satisfies [string, Parameters<typeof designShop>[0], string[], string[], string[]][])(
  "%s is told what is missing",
  (_, change, quality, health, search) => {
    // The change runs after the baseline and so wins over it: a catalog limit of 24 replaces the
    // 12 set before.
    const shop = designShop(chain(finished, change));
    const audit = buildPremiumQualityAudit(shop);
    expect(listIds(audit.items.filter(({ complete }) => !complete))).toEqual(quality);
    // Completed checks stay in the list, so its length is the same for each row.
    expect(audit.items).toHaveLength(19);
    expect(listIds(buildPremiumHealthCheck(shop).pending)).toEqual(health);
    expect(listIds(buildPremiumSeoAccessibilityAudit(shop).pending)).toEqual(search);
  },
);

test("what is missing leads to the tool that can mend it", () => {
  const hide = (id: string) => changeSettings(id, {}, { visible: false });
  // Writes a place as one line of text. An empty page between panel and target leaves two spaces,
  // as in "internal_navigation content  menu", while empty values at the end are trimmed away.
  const listPlaces = (...changes: Parameters<typeof chain>) =>
    buildPremiumQualityAudit(designShop(chain(finished, ...changes)))
      .items.filter(({ complete }) => !complete)
      .map(({ id, place }) => [id, place.panelId, place.pageId, place.targetId].join(" ").trim());
  // A hidden hero leads to the insert panel, as there is no visible one to edit. The shared
  // address is reported at the about page, though the products page was the one changed.
  expect(
    listPlaces(
      changePage("home", { seo: { title: "Luz" } }),
      changePage("products", { slug: "nosotros" }),
      (builder) => ({ ...builder, navigation: { ...builder.navigation, headerLinks: [] } }),
      ...["hero", "catalog", "contact", "faq", "policies"].map(hide),
      changeSettings("featuredProducts", { limit: 24 }),
    ),
  ).toEqual([
    "home_seo_title seo home seo",
    "unique_slugs content about",
    "internal_navigation content  menu",
    "hero_title insert home",
    "product_limit_budget design home featuredProducts",
    "catalog_visible layers home catalog",
    "contact_visible insert",
    "policies_present insert",
  ]);
  // Here the hero exists and is merely too short, so the step opens its design. Added sections are
  // numbered in order: five galleries take new-1 to new-5, and the second catalog is new-7.
  expect(
    listPlaces(
      changeSettings("hero", { title: "Pan", primaryCta: "" }),
      addSections("about", ["gallery", "gallery", "gallery", "gallery", "gallery", "catalog", "catalog"]),
    ),
  ).toEqual([
    "hero_title design home hero",
    "cta_labels design home hero",
    "image_section_budget layers about",
    "not_overcrowded_products layers about new-7",
  ]);
});

test("each score has its weights: what hurts most counts twice, and a section on two pages weighs twice", () => {
  const shop = designShop(chain(finished, changeSettings("hero", { title: "Pan" })));
  // Quality weighs its 19 checks alike: 18 of 19 is 94.7, rounded to 95.
  expect(buildPremiumQualityAudit(shop)).toMatchObject({ score: 95, level: "excellent", importantPendingCount: 1 });
  // The missing title is a high risk and costs two points: 12 of 14 is 85.7, rounded to 86, which
  // lies below the 92 for "excellent".
  expect(buildPremiumHealthCheck(shop)).toMatchObject({ score: 86, status: "ready", highRiskCount: 1 });
  const once = buildPremiumHealthCheck(shop).metrics.productSectionCount;
  // The about page shows the catalog that already stands on the home page. No section is created,
  // yet the metric must grow by one.
  const twice = designShop(chain(finished, changePage("about", { sectionIds: ["header", "catalog", "footer"] })));
  expect(buildPremiumHealthCheck(twice).metrics.productSectionCount).toBe(once + 1);
});

// The scores sit close to the limits. 92 shows that a limit belongs to the better grade; 79 passes
// the 78 of quality and health but misses the 80 of search; 61 passes the 60 of quality and misses
// the 62 and 64 of the others.
test.each([
  [92, "excellent", "excellent", "excellent"],
  [79, "ready", "ready", "needs_work"],
  [61, "needs_work", "risk", "risk"],
  [0, "risk", "risk", "risk"],
])("%s points are graded by three scales", (score, quality, health, search) => {
  const grades = [gradePremiumQuality, gradePremiumHealth, gradePremiumSeoAccessibility].map((grade) => grade(score));
  expect(grades.map(({ status }) => status)).toEqual([quality, health, search]);
});

test("the last review names what holds up a publication before what is advice, and where each is mended", () => {
  const shop = designShop(
    chain(finished, changePage("about", { visible: false }), changeSettings("hero", { title: "" })),
    emptyShelf,
  );
  const review = buildPremiumPublishReview(shop);
  expect(review.canPublish).toBe(false);
  // Order matters here: both validation warnings precede the quality ones. The hidden about page
  // causes one on the page itself and one on the menu.
  expect(review.warnings.map(({ id, severity, place }) => [id, severity, place.pageId, place.targetId])).toEqual([
    ["validation:pages_ready", "blocking", "about", ""],
    ["validation:navigation_safe", "blocking", "", "menu"],
    ["quality:hero_title", "important", "home", "hero"],
    ["quality:products_available", "important", "", ""],
  ]);
  expect(review.summary).toMatchObject({ productCount: 0, indexingMode: "indexable si la tienda cumple gates SEO" });
  // A hidden page must not appear among the addresses to be published.
  expect(review.pages.map(({ path }) => path)).not.toContain("/nosotros");
  expect(buildPremiumPublishReview(designShop(finished)).canPublish).toBe(true);
});

test("what buyers would stumble over is named with its place", () => {
  // The button's target is neither an HTTPS address nor an anchor, and the hand-picked list ends
  // up with nothing to show.
  const shop = designShop(
    chain(
      addSections("about", ["button"], { href: "nosotros", label: "Escríbanos" }),
      changeSettings("featuredProducts", { source: "manual", productIds: ["leche"] }),
    ),
  );
  // The fault on the home page comes before the one on the about page, although the changes were
  // made the other way round.
  expect(buildPremiumPublishReview(shop).faults).toEqual([
    {
      id: "featuredProducts",
      label: "Productos destacados: No tiene productos que mostrar.",
      place: { panelId: "design", pageId: "home", targetId: "featuredProducts" },
    },
    {
      id: "new-1",
      label: "Boton: El enlace no se publicara hasta tener un destino HTTPS o un ancla valida.",
      place: { panelId: "design", pageId: "about", targetId: "new-1" },
    },
  ]);
  // The shop as designShop makes it must be free of faults, or the two above could not be put down
  // to the changes.
  expect(buildPremiumPublishReview(designShop()).faults).toEqual([]);
});
