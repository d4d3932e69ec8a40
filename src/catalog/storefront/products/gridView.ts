/*
 * Turns the route and the content at hand into flags for the parts of the product area. It keeps
 * no state: a few intermediate answers are worked out first, and the returned flags combine them
 * so that parts which exclude each other, such as the category overview and the bar for all
 * products, don't appear together.
 */
import type { ProductGridProps } from "../storefrontProps";
import { ALL_PRODUCTS, type CategoryCards } from "./categoryCards";

type Route = Pick<
  ProductGridProps,
  | "displayStyle"
  | "restaurantMode"
  | "selectedCategoryId"
  | "showCategoriesFirst"
  | "categoriesOpen"
  | "categoryCarouselAtEnd"
>;

interface GridContent extends Pick<CategoryCards, "cards"> {
  query: string;
  hasCategories: boolean;
  hasOffers: boolean;
}

/** Decides which parts of the product area are shown. A search is more important than an opened category. */
export function chooseGridView(route: Route, { query, hasCategories, hasOffers, cards }: GridContent) {
  const { selectedCategoryId, showCategoriesFirst, categoriesOpen, categoryCarouselAtEnd } = route;
  // A restaurant's menu always has cards.
  const isList = route.displayStyle === "list" && !route.restaurantMode;
  // A query or an opened category ends the overview, so the categories disappear as soon as a
  // buyer searches.
  const isOverview = !query && !selectedCategoryId;
  const showsCategories = isOverview && hasCategories && Boolean(showCategoriesFirst || categoriesOpen);
  // Having no category and having opened the entry for all products both count as seeing
  // everything. Offers depend on this and are left out within a single category.
  const showsAll = !selectedCategoryId || selectedCategoryId === ALL_PRODUCTS;
  return {
    isList,
    showsCategories,
    showsTabs: isList && hasCategories,
    showsAllProductsBar: !selectedCategoryId && hasCategories && !showsCategories && cards.length > 1,
    showsCategoryBar: selectedCategoryId !== "" && hasCategories,
    showsOffers: !isList && !query && showsAll && hasOffers,
    otherCategories:
      categoryCarouselAtEnd && selectedCategoryId && !query ? cards.filter(({ id }) => id !== selectedCategoryId) : [],
  };
}
