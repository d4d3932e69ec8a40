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

/**
 * Returns the product and the category that the address names, and the steps that a buyer can take from there. The
 * steps stay the same functions until the catalog changes.
 */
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
      /** Where the catalog begins with its categories, the list of all products has an address of its own. */
      showProducts: () => (showsCategoriesFirst ? open({ categoryId: ALL_PRODUCTS }) : navigation.returnTo({})),
      returnToCategories: () =>
        navigation.returnTo({ categoriesOpen: !showsCategoriesFirst || navigation.getView().categoriesOpen }),
      openCart: () => open({ ...stay(), cartOpen: true }),
      /** Returns to the cart from a later window of the order. */
      returnToCart: () => navigation.returnTo({ ...stay(), cartOpen: true }),
      openBuyerForm: () => open({ ...stay(), formOpen: true }),
      /** Closes the order's windows, together with whatever was open beneath them. */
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

/** Returns the id of the category that the address names. Empty for one that the store no longer has. */
function findCategoryId(categories: readonly SnapshotCategory[], token: string): string {
  const pseudo = [ALL_PRODUCTS, UNCATEGORIZED].find((id) => id === toLowerText(token));
  const isNamed = (category: SnapshotCategory) => matchesCatalogCategory(category, token);
  return pseudo ?? (categories.find(({ id }) => id === token) ?? categories.find(isNamed))?.id ?? "";
}
