/*
 * Checks that the addresses, links and anchors of an online store fit together: an address is
 * split into a store and a page, the page is looked up in the document, and the links built from
 * that document lead to such addresses. The tests share one default document. The editing
 * functions return changed copies of it, so no test affects the next and their order doesn't
 * matter.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "./builderDocument";
import { normalizePremiumBuilderSection } from "./builderSection";
import { premiumBreakpoints } from "./designSystem/recipes";
import { resolvePremiumNavigationLink, updatePremiumBuilderNavigation } from "./editing/navigation";
import { updatePremiumBuilderPage } from "./editing/pages";
import { removePremiumSectionFromPage } from "./editing/sections";
import {
  buildPremiumPagePath,
  completePremiumHref,
  getPremiumSectionAnchor,
  isPremiumHrefLost,
  listPremiumFooterLinks,
  listPremiumHeaderLinks,
} from "./navigation";
import { hidePremiumPrivateParts } from "./publicBuilder";
import { parsePremiumStoreRoute, resolvePremiumStorePage } from "./storeRoute";

/**
 * Normalizing nothing gives the default document. The page ids, slugs, labels and number of links
 * expected below all come from it, so a change to the defaults shows up here.
 */
const shop = normalizePremiumBuilder(undefined);

// Only the fields that a case lists are compared. `Mi%20Tienda` is decoded and turned into a slug,
// but `luna-Ana_S1` keeps its capitals because it is a full store id. `%E0%A4%A` can't be decoded,
// yet must give a slug instead of an error, and `%%%` leaves nothing, which means the first page.
// The first segment is compared exactly, so `/Tienda` is no store address.
test.each([
  { path: "/tienda/luna", route: { storeSlug: "luna", pageSlug: "", basePath: "/tienda/luna" } },
  {
    path: "/tienda/Mi%20Tienda/Nosotros/equipo/?x=1#top",
    route: { storeSlug: "mi-tienda", pageSlug: "nosotros", extraSegments: ["equipo"] },
  },
  { path: "/tienda/luna-Ana_S1/nosotros", route: { storeSlug: "luna-Ana_S1", basePath: "/tienda/luna-Ana_S1" } },
  { path: "/tienda", route: { isPremiumStoreRoute: true, storeSlug: "", basePath: "/tienda" } },
  { path: "/tienda/%E0%A4%A/%%%", route: { storeSlug: "e0-a4-a", pageSlug: "" } },
  { path: "/Tienda/luna", route: { isPremiumStoreRoute: false, storeSlug: "" } },
  { path: "/catalogo/luna", route: { isPremiumStoreRoute: false } },
])("$path names a store and one of its pages", ({ path, route }) => {
  expect(parsePremiumStoreRoute(path)).toMatchObject(route);
});

test("whoever asks for a page that is hidden or gone gets the first one", () => {
  const document = updatePremiumBuilderPage(shop, "about", { visible: false });
  expect(resolvePremiumStorePage(shop, "")).toMatchObject({ ok: true, status: "home", pageId: "home" });
  expect(resolvePremiumStorePage(shop, "Nosotros")).toMatchObject({ status: "matched", pageId: "about" });
  // These are the slug of the hidden page, the id of the first page and a slug that no page has.
  // Even `home` counts as not found, because the first page only answers to an empty slug.
  for (const slug of ["nosotros", "home", "nada"]) {
    expect(resolvePremiumStorePage(document, slug)).toMatchObject({ ok: false, pageId: "home", notFound: true });
  }
});

test("links lead to pages and to places on them, never to a hidden page", () => {
  // The slash at the end must not be doubled or kept in the links.
  const base = "/tienda/luna/";
  expect(listPremiumHeaderLinks(shop, base).map(({ href }) => href)).toEqual([
    "/tienda/luna",
    "/tienda/luna#premium-products",
    "/tienda/luna/nosotros",
    "/tienda/luna/contacto",
  ]);
  // Hiding one page takes its link out of the header, from four links to three.
  const document = updatePremiumBuilderPage(shop, "contact-page", { visible: false });
  expect(listPremiumHeaderLinks(document, base)).toHaveLength(3);
  // The empty object matches any link, so for the second one only its presence is checked.
  expect(listPremiumFooterLinks(document, base)).toMatchObject([{ columnId: "enlaces", label: "Inicio" }, {}]);
  // Without a base, the path starts at `/tienda` and names no store.
  expect(buildPremiumPagePath(shop, "about")).toBe("/tienda/nosotros");
});

test("a link to a section that its page doesn't show waits in the draft for the section to come back", () => {
  const links = [
    { id: "inicio", label: "Inicio", kind: "page", targetPageId: "home" },
    { id: "razones", label: "Por qué", kind: "section", targetPageId: "home", targetSectionId: "benefits" },
  ];
  // The header and the footer get the same links, so one list of labels serves for both.
  const shown = updatePremiumBuilderNavigation(shop, { headerLinks: links, footerColumns: [{ links }] });
  // Replaces only the section `benefits` in a copy, and normalizes it so that a partial change
  // becomes a complete section.
  const change = (section: object): PremiumBuilder => {
    const benefits = normalizePremiumBuilderSection({ ...shown.sections.benefits, ...section });
    return { ...shown, sections: { ...shown.sections, benefits } };
  };
  // Hides the section at every breakpoint, while the case with `mobile` alone leaves it visible on
  // wider screens.
  const hiddenOn = Object.fromEntries(premiumBreakpoints.map((device) => [device, { hidden: true }]));
  // The link goes when the section is hidden on all devices, switched off or taken off its page.
  // Hidden on phones only, it stays, since other visitors can still reach the section.
  const cases: [document: PremiumBuilder, labels: string[]][] = [
    [shown, ["Inicio", "Por qué"]],
    [change({ responsive: { mobile: { hidden: true } } }), ["Inicio", "Por qué"]],
    [change({ responsive: hiddenOn }), ["Inicio"]],
    [change({ visible: false }), ["Inicio"]],
    [removePremiumSectionFromPage(shown, "benefits"), ["Inicio"]],
  ];
  const listLabels = (list: readonly { label: string }[]) => list.map(({ label }) => label);
  for (const [document, labels] of cases) {
    // A catalog that was published before still contains every link.
    expect(listLabels(listPremiumHeaderLinks(document))).toEqual(labels);
    expect(listLabels(listPremiumFooterLinks(document))).toEqual(labels);
    // The public copy must leave the link out as well, not just the lists made from it.
    const { navigation } = hidePremiumPrivateParts(document);
    expect([navigation.headerLinks, navigation.footerColumns[0]?.links ?? []].map(listLabels)).toEqual([
      labels,
      labels,
    ]);
    // The draft keeps both links in all cases, and the resolver tells which of them work now. If
    // hiding a section deleted its link, showing it again wouldn't bring the link back.
    const { headerLinks } = document.navigation;
    expect(listLabels(headerLinks.filter((link) => resolvePremiumNavigationLink(document, link).ok))).toEqual(labels);
    expect(listLabels(headerLinks)).toEqual(["Inicio", "Por qué"]);
  }
});

test.each([
  { written: "/contacto", href: "/tienda/luna/contacto" },
  { written: "/Nosotros/#builder-section-faq", href: "/tienda/luna/nosotros#builder-section-faq" },
  { written: "/", href: "/tienda/luna" },
  { written: "/luna/sobre-nosotros", href: "/luna/sobre-nosotros" },
  { written: "/nada", href: "/nada" },
  { written: "//nosotros", href: "//nosotros" },
  { written: "tel:300", href: "tel:300" },
])("an owner's link to $written leads to $href", ({ written, href }) => {
  expect(completePremiumHref(shop, written, "/tienda/luna")).toBe(href);
  // A link is lost when it starts with a slash and no page of the store completes it. `/nada`
  // stays as written and is lost, `/contacto` gets the store's base, and `tel:300` was never meant
  // for a page.
  expect(isPremiumHrefLost(shop, written)).toBe(written.startsWith("/") && href === written);
});

// Some sections have fixed anchors. The others get a prefix and their id with its capitals
// unchanged, and a blank id leads to the top of the store.
test.each([
  { id: "catalog", anchor: "#premium-products" },
  { id: "contact", anchor: "#premium-contact" },
  { id: "policies", anchor: "#premium-policies" },
  { id: " ", anchor: "#premium-store-top" },
  { id: "featuredProducts", anchor: "#builder-section-featuredProducts" },
  { id: "newsletter", anchor: "#builder-section-newsletter" },
  { id: "hero-2", anchor: "#builder-section-hero-2" },
])("the section $id is found at $anchor", ({ id, anchor }) => {
  expect(getPremiumSectionAnchor(id)).toBe(anchor);
});
