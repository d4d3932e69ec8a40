import { buildCatalogStateUrl } from "../../catalog/catalogRouteState";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { canAnimate } from "../../ui/gestures/animationSupport";
import { PAGE_START, type ShowSection } from "./useSectionInSight";

/** Buyers see the products that they ask for, from whichever of the store's pages they ask. */
export function createWayToProducts(
  navigation: CatalogNavigation,
  /** The page that has them, or their place on this one. */
  productsHref: string,
  selectCategory: (categoryId: string) => void,
  showSection: ShowSection,
) {
  const isElsewhere = productsHref.startsWith("/");
  const scroll = () => showSection("#premium-products", canAnimate(document.body) ? "smooth" : "instant");
  /** A browser that steps back from a product puts the page to its old place, a moment after it has arrived. */
  const scrollThere = async () => {
    await navigation.settle();
    requestAnimationFrame(() => requestAnimationFrame(scroll));
  };
  /** It begins at its top, as by any link. */
  const openPage = (address: string) => {
    navigation.follow(address);
    showSection(PAGE_START, "instant");
  };
  return {
    showProducts() {
      if (isElsewhere) openPage(productsHref);
      void scrollThere();
    },
    showCategory(categoryId: string) {
      if (isElsewhere) {
        openPage(buildCatalogStateUrl({ categoryId }, new URL(productsHref, location.href).href));
      } else selectCategory(categoryId);
      void scrollThere();
    },
  };
}
