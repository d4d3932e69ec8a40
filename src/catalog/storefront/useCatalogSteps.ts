import { useMemo } from "react";
import { toLowerText } from "../../core/rules/text";
import { buildCatalogRouteUrl, type CatalogRouteState } from "../catalogRouteState";
import { getCategorySlug, indexCatalogProducts, matchesCatalogCategory } from "../catalogTokens";
import type { SnapshotCategory } from "../snapshot/snapshotRecord";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import type { CatalogCartLine } from "./cart/catalogCartLine";
import type { CatalogNavigation } from "./catalogNavigation";
import { ALL_PRODUCTS, UNCATEGORIZED } from "./products/categoryCards";
import type { StorefrontProduct } from "./storefrontProps";

interface CatalogStepsSource {
  catalog: StorefrontCatalog;
  products: readonly StorefrontProduct[];
  navigation: CatalogNavigation;
  view: CatalogRouteState;
}

export type CatalogSteps = ReturnType<typeof useCatalogSteps>;

/** What the address names in this catalog, and where a buyer can go from there. Stays the same until one of them changes. */
export function useCatalogSteps({ catalog, products, navigation, view }: CatalogStepsSource) {
  const { categories } = catalog;
  const showsCategoriesFirst = catalog.settings.showCategoriesFirst && categories.length > 0;
  const index = useMemo(() => indexCatalogProducts(products), [products]);
  const steps = useMemo(() => {
    const open = (next: Partial<CatalogRouteState>) => navigation.open(next);
    const stay = () => {
      const { categoriesOpen, categoryId } = navigation.getView();
      return { categoriesOpen, categoryId };
    };
    return {
      openProduct: (product: StorefrontProduct) => navigation.openProduct(index.getToken(product)),
      openCartLine: (line: CatalogCartLine) => navigation.openProduct(index.getToken(line), line),
      getProductUrl: (product: StorefrontProduct) =>
        buildCatalogRouteUrl({ ...stay(), productId: index.getToken(product) }),
      selectCategory(categoryId: string) {
        const category = categories.find(({ id }) => id === categoryId);
        open({ ...stay(), categoryId: category ? getCategorySlug(category) : categoryId });
      },
      openCategories: () => open({ categoriesOpen: true }),
      /** All of them have an address of their own where the catalog begins with its categories. */
      showProducts: () => (showsCategoriesFirst ? open({ categoryId: ALL_PRODUCTS }) : navigation.returnTo({})),
      returnToCategories: () =>
        navigation.returnTo({ categoriesOpen: !showsCategoriesFirst || navigation.getView().categoriesOpen }),
      openCart: () => open({ ...stay(), cartOpen: true }),
      /** From a later window of the order. */
      returnToCart: () => navigation.returnTo({ ...stay(), cartOpen: true }),
      openBuyerForm: () => open({ ...stay(), formOpen: true }),
      /** What an order has covered is over. */
      leaveOrder: () => navigation.returnTo(stay()),
      openAbout: () => open({ ...stay(), aboutOpen: true }),
      openPolicies: () => open({ ...stay(), policiesOpen: true }),
      openOrderTracking: () => open({ ...stay(), trackingOpen: true }),
    };
  }, [navigation, index, categories, showsCategoriesFirst]);
  const openedProduct = useMemo(() => index.find(view.productId) ?? null, [index, view.productId]);
  const openedToken = openedProduct ? index.getToken(openedProduct) : "";
  return { ...steps, selectedCategoryId: findCategoryId(categories, view.categoryId), openedProduct, openedToken };
}

/** Empty for one that the store has no more. */
function findCategoryId(categories: readonly SnapshotCategory[], token: string): string {
  const pseudo = [ALL_PRODUCTS, UNCATEGORIZED].find((id) => id === toLowerText(token));
  const isNamed = (category: SnapshotCategory) => matchesCatalogCategory(category, token);
  return pseudo ?? (categories.find(({ id }) => id === token) ?? categories.find(isNamed))?.id ?? "";
}
