/*
 * Gathers what the sections of a store's page need into two memoized objects: `shelf` for showing
 * products and `store` for everything around them. Values come from the catalog, the page's steps
 * and the navigation, and each object is renewed only when one of its own dependencies changes.
 * Choosing a category therefore renews `store` through `selectedCategoryId`, while that value is
 * no dependency of `shelf`.
 */
import { useCallback, useMemo } from "react";
import { buildCatalogStateUrl } from "../../catalog/catalogRouteState";
import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import type { StorePage, StorePageProps } from "../../catalog/storefront/useStorePage";
import { describeStorefront } from "./describeStorefront";
import type { SectionSurroundings, ShelfProps } from "./storefrontProps";
import { listPremiumStoreCategories } from "./viewData/shownProducts";

/**
 * Returns the props of the page's sections. They stay the same while dialogs open and close, since some sections list
 * thousands of products.
 */
export function useStoreViews(
  { catalog, modes, ordering, products, navigation, contactUrl }: StorePageProps,
  page: StorePage,
  /** The path below which the store's pages are found at this address. */
  basePath: string,
  onShowCategory: (categoryId: string) => void,
) {
  // The memos below compare `config`, `brand` and `storefrontStyle` by identity, so they last only
  // while these remain the same objects from one render to the next.
  const { config, brand, theme } = describeStorefront(catalog);
  const { storefrontStyle } = theme;
  const { isRestaurant: restaurantMode } = modes;
  const { id: catalogId, catalogWatermark: watermarkSettings, categories: published } = catalog;
  const { getProductUrl, openProduct, selectCategory, openAbout, openPolicies, selectedCategoryId } = page.steps;
  // Without a cart this is undefined, and the shelf gets no way to add products.
  const onAddProduct = ordering.offersCart ? page.cart.add : undefined;
  const policiesUrl = modes.policies ? buildCatalogStateUrl({ policiesOpen: true }) : "";
  const updatedLabel = describeFreshness(catalog, restaurantMode);

  const shelf = useMemo(
    (): ShelfProps => ({
      restaurantMode,
      storefrontStyle,
      watermarkSettings,
      getProductUrl,
      onOpenProduct: openProduct,
      onAddProduct,
    }),
    [restaurantMode, storefrontStyle, watermarkSettings, getProductUrl, openProduct, onAddProduct],
  );
  // Counting goes through all products and gives a new array each time. Without this memo, `store`
  // would be renewed at every render.
  const categories = useMemo(() => listPremiumStoreCategories(products, published), [products, published]);
  // An arrow function written directly into `store` would be new at each render, hence the
  // callback.
  const clearCategory = useCallback(() => navigation.returnTo({}), [navigation]);
  // A property added here also has to be added to the dependencies, or sections would keep its old
  // value. `onShowCategory` comes from the caller, who has to keep it stable for the memo to help.
  const store = useMemo(
    (): SectionSurroundings => ({
      catalogId,
      basePath,
      config,
      brand,
      restaurantMode,
      contactUrl,
      categories,
      selectedCategoryId,
      onSelectCategory: selectCategory,
      onShowCategory,
      onClearCategory: clearCategory,
      onOpenAbout: openAbout,
      policiesUrl,
      onOpenPolicies: openPolicies,
      updatedLabel,
    }),
    [
      catalogId,
      basePath,
      config,
      brand,
      restaurantMode,
      contactUrl,
      categories,
      selectedCategoryId,
      selectCategory,
      onShowCategory,
      clearCategory,
      openAbout,
      policiesUrl,
      openPolicies,
      updatedLabel,
    ],
  );
  // This outer object is new at each render; only the two inside it are kept.
  return { shelf, store };
}

/** Returns a text on how recent the catalog is. */
export function describeFreshness(
  { generatedAt, snapshotVersion }: StorefrontCatalog,
  restaurantMode: boolean,
): string {
  // Either value is enough: a catalog with a version but no date counts as dated.
  const isDated = Boolean(generatedAt || snapshotVersion);
  if (restaurantMode) return isDated ? "Menú actualizado" : "Restaurante actualizado";
  return isDated ? "Catalogo actualizado" : "Tienda actualizada";
}
