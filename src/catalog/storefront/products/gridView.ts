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

/** Which parts of the product area a buyer sees. What they typed comes before what they opened. */
export function chooseGridView(route: Route, { query, hasCategories, hasOffers, cards }: GridContent) {
  const { selectedCategoryId, showCategoriesFirst, categoriesOpen, categoryCarouselAtEnd } = route;
  // A digital menu has cards in any case.
  const isList = route.displayStyle === "list" && !route.restaurantMode;
  const isOverview = !query && !selectedCategoryId;
  const showsCategories = isOverview && hasCategories && Boolean(showCategoriesFirst || categoriesOpen);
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
