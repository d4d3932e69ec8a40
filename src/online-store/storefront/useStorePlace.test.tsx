/*
 * Renders `useStorePlace` in a component that draws nothing and checks the addresses that it
 * returns for the products, the terms and the footer. `describePlace` sets the address, builds a
 * storefront from a catalog with the given design, and returns what the hook told during
 * rendering. The designs derive from `shop`, the normalized empty one.
 */
import { expect, test } from "vitest";
import { toStorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { normalizePremiumBuilder } from "../../store-design/builderDocument";
import { updatePremiumBuilderPage } from "../../store-design/editing/pages";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { describeStorefront, type Storefront } from "./describeStorefront";
import { useStorePlace } from "./useStorePlace";

const show = prepareTestPage();
/**
 * `useSyncExternalStore` needs both functions: `subscribe` has to return one that unsubscribes,
 * and `getPath` has to give an equal value between renders, as a string does.
 */
const navigation = { subscribe: () => () => {}, getPath: () => location.pathname } as unknown as CatalogNavigation;
const shop = normalizePremiumBuilder({});

interface PageProps {
  storefront: Storefront;
  hasCatalogPolicies: boolean;
  tell: (place: ReturnType<typeof useStorePlace>) => void;
}

function Page({ storefront, hasCatalogPolicies, tell }: PageProps) {
  tell(useStorePlace(navigation, storefront, hasCatalogPolicies));
  return null;
}

/**
 * The path is `/tienda/sol/nosotros`, so the expected addresses begin with `/tienda/sol`, the part
 * before the page's own name.
 */
function describePlace(builder: object, { policies = {}, hasCatalogPolicies = false } = {}) {
  history.replaceState(null, "", "/tienda/sol/nosotros");
  const storefront = describeStorefront({
    ...toStorefrontCatalog({}),
    settings: { premiumStoreConfig: { policies, builder } },
  } as unknown as Parameters<typeof describeStorefront>[0]);
  let place: ReturnType<typeof useStorePlace> | undefined;
  // Called at each render, so the last result is the one returned.
  const tell = (found: typeof place) => {
    place = found;
  };
  show(<Page storefront={storefront} hasCatalogPolicies={hasCatalogPolicies} tell={tell} />);
  return place;
}

// With its page hidden, the products are looked for on a page with a catalog section. Here that is
// the first page, whose address is the base path alone, so the anchor follows `/tienda/sol`
// directly.
test("whoever asks for the products gets to them, also in a store that has hidden their page", () => {
  expect(describePlace(shop)?.productsHref).toBe("/tienda/sol/productos");
  const hidden = updatePremiumBuilderPage(shop, "products", { visible: false });
  expect(describePlace(hidden)?.productsHref).toBe("/tienda/sol#premium-products");
});

// Either source of terms is enough: the catalog's policies or a text in the store's own settings.
// With neither, the address is empty although the page exists. It is empty too when that page is
// hidden, even if there are terms.
test("a store's terms are found on the page about them, once it has written any", () => {
  const terms = "/tienda/sol/politicas#premium-policies";
  expect(describePlace(shop)?.termsHref).toBe("");
  expect(describePlace(shop, { hasCatalogPolicies: true })?.termsHref).toBe(terms);
  expect(describePlace(shop, { policies: { returns: "Ocho días" } })?.termsHref).toBe(terms);
  const hidden = updatePremiumBuilderPage(shop, "policies-page", { visible: false });
  expect(describePlace(hidden, { hasCatalogPolicies: true })?.termsHref).toBe("");
});

// Links count as the same when both address and label agree, so the two columns leave one entry.
test("a link that two of the footer's columns have is shown once", () => {
  const link = { label: "Contacto", kind: "page", targetPageId: "contact-page" };
  const footerColumns = [
    { title: "Tienda", links: [link] },
    { title: "Ayuda", links: [link] },
  ];
  const place = describePlace({ ...shop, navigation: { ...shop.navigation, footerColumns } });
  expect(place?.footerLinks.map(({ label }) => label)).toEqual(["Contacto"]);
});
