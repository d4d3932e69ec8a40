/*
 * Opens whole online stores at their addresses and checks which page, frame and head a buyer gets.
 * `open` does the common work: it changes a sample design, lets the mocked `useCatalog` return the
 * resulting catalog, sets the address and draws the public page. The tests then read the document
 * itself. Loading, idle waiting and the page's extra services are replaced, so that nothing
 * arrives in the middle of a test.
 */
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

// Has to come before the dynamic imports below, in case a module reads it while loading.
vi.stubEnv("VITE_PREMIUM_STORE_PILOT_SLUGS", "la-esquina");
/**
 * Used once before the imports, for modules that ask about the screen while loading, and again
 * before each test.
 */
const stubScreen = () =>
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
stubScreen();
/**
 * `vi.mock` is moved above the other statements, so the function that its factory returns must be
 * hoisted too.
 */
const { useCatalog } = vi.hoisted(() => ({ useCatalog: vi.fn() }));
vi.mock("../../catalog/storefront/useCatalog", () => ({ useCatalog }));
// They come a while after the page: on a busy machine in the middle of a test.
vi.mock("../../catalog/storefront/services/CatalogPageServices", () => ({ default: () => null }));
// Resolves at once, so the later parts of the page and its head don't wait for their time limits.
vi.mock("../../core/runtime/idlePage", () => ({ waitForIdlePage: async () => {} }));

const { PublicCatalogPage } = await import("../../catalog/storefront/PublicCatalogPage");
const { toStorefrontCatalog } = await import("../../catalog/snapshot/storefrontCatalog");
const { buildPublicPremiumStoreConfig } = await import("../../store-design/publicConfig");
const { designSampleStore } = await import("../../store-design/testing/designStore");
const { click, find, prepareTestPage } = await import("../../ui/controls/testing/testPage");
const { default: PremiumStorefrontPage } = await import("./PremiumStorefrontPage");
type StorefrontStyle = Parameters<typeof designSampleStore>[0];

const show = prepareTestPage();
beforeEach(() => {
  // Added only where the test's DOM has no such method.
  HTMLImageElement.prototype.decode ??= async () => {};
  vi.stubGlobal("scrollTo", () => {});
  stubScreen();
});
// Opening a store and following a link both change the address, which would otherwise carry over
// into the next test.
afterEach(() => history.replaceState(null, "", "/"));

interface Opened {
  style?: StorefrontStyle;
  page?: string;
  /** Of the whole store. */
  config?: object;
  /** Of its sections, by their ids. */
  sections?: Record<string, object>;
}

async function open({ style, page = "", config = {}, sections = {} }: Opened = {}): Promise<HTMLElement> {
  const designed = designSampleStore(style);
  // Merges two levels deep: `{ footer: { settings: { showPolicies: false } } }` changes one
  // setting and keeps the footer's others. Only sections of the sample design are gone through, so
  // an unknown id has no effect.
  const builder = designed.builder && {
    ...designed.builder,
    sections: Object.fromEntries(
      Object.entries(designed.builder.sections).map(([id, section]) => [
        id,
        {
          ...section,
          ...sections[id],
          settings: { ...section.settings, ...(sections[id] as { settings?: object })?.settings },
        },
      ]),
    ),
  };
  const store = { name: "La Esquina", publicSlug: "la-esquina" };
  // `config` is spread last so that a test can override anything, even the builder.
  const premiumStoreConfig = buildPublicPremiumStoreConfig(
    { ...designed, builder, slug: "la-esquina", ...config },
    store,
  );
  const products = [{ id: "p1", name: "Pan", price: 2_000, stock: 3 }];
  const snapshot = { catalogId: "la-esquina-u_s", store, settings: { premiumStoreConfig }, products };
  const catalog = toStorefrontCatalog(snapshot as never);
  useCatalog.mockReturnValue({ catalog, isCurrent: true, isLoading: false, failure: "", retry: vi.fn() });
  // Set before drawing, since the page to show is chosen by the address.
  history.replaceState(null, "", `/tienda/la-esquina${page}`);
  show(<PublicCatalogPage OnlineStorePage={PremiumStorefrontPage} />);
  // Two rounds, because what finishes in the first can start more work, such as drawing a part
  // that was loaded lazily.
  await act(async () => {});
  await act(async () => {});
  return document.body;
}

test("a store that isn't open says so at its address", async () => {
  expect((await open({ config: { published: false } })).textContent).toMatch(/^Tienda online no disponible\./);
});

test("a page of an online store is the one that the address names, or the first one", async () => {
  // Finds the element anew and copies its data at each call, so a result doesn't change with later
  // drawing.
  const readPage = () => ({ ...find("#premium-store-top").dataset });
  await open({ page: "/nosotros" });
  expect(readPage()).toMatchObject({ premiumBuilderPublicPage: "about", premiumBuilderPublicPageStatus: "matched" });
  // No page has this address, so the first one is shown and the fallback is marked on the element.
  await open({ page: "/gone" });
  expect(readPage()).toMatchObject({ premiumBuilderPublicPage: "home", premiumBuilderPublicPageFallback: "home" });
});

test("a link to another page is followed without leaving this one", async () => {
  await open();
  const link = [...document.querySelectorAll<HTMLAnchorElement>("footer a")].find(({ text }) => text === "Nosotros");
  if (!link) throw new Error("The footer doesn't lead there.");
  click(link);
  expect(location.pathname).toBe("/tienda/la-esquina/nosotros");
  expect(find("#premium-store-top").dataset.premiumBuilderPublicPage).toBe("about");
  // The title and canonical address are written by an effect in a lazily loaded component, so
  // pending work has to finish before they are read.
  await act(async () => {});
  expect(document.title).toBe("Nosotros | La Esquina");
  expect(find<HTMLLinkElement>("link[rel=canonical]").href).toMatch(/\/tienda\/la-esquina\/nosotros$/);
});

test.each<[StorefrontStyle, isFirst: boolean]>([
  ["standard", false],
  ["fashion-commerce", true],
])("in a store of the style %s the news stand above its name: %s", async (style, isFirst) => {
  await open({ style });
  const [announcement, header] = [find("#builder-section-announcement"), find("header")];
  // The result is a set of bits, of which this one is 4. A header after the announcement leaves 4,
  // which is above 0; one before it leaves 0.
  const follows = announcement.compareDocumentPosition(header) & Node.DOCUMENT_POSITION_FOLLOWING;
  expect(follows > 0).toBe(isFirst);
});

test("what its owner hides of the frame isn't there", async () => {
  const hidden = { visible: false };
  // The header is hidden as a whole, whereas the footer stays and loses only its policies.
  await open({ sections: { header: hidden, footer: { settings: { showPolicies: false } } } });
  // Headers inside the page's main content don't count, as only the frame's own was hidden.
  expect(document.querySelector("header:not(main header)")).toBeNull();
  expect(find("footer").textContent).not.toMatch(/Reportar abuso/);
});
