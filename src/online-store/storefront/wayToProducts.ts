import { buildCatalogStateUrl } from "../../catalog/catalogRouteState";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { canAnimate } from "../../ui/gestures/animationSupport";
import { PAGE_START, type ShowSection } from "./useSectionInSight";

/** Brings buyers to the products that they ask for, from any of the store's pages. */
export function createWayToProducts(
  navigation: CatalogNavigation,
  /** The address of the page with the products, or of their place on this page. */
  productsHref: string,
  selectCategory: (categoryId: string) => void,
  showSection: ShowSection,
) {
  const isElsewhere = productsHref.startsWith("/");
  const scroll = () => showSection("#premium-products", canAnimate(document.body) ? "smooth" : "instant");
  /**
   * A browser that goes back from a product restores the page's former position a moment later, so the scrolling has to
   * wait.
   */
  const scrollThere = async () => {
    await navigation.settle();
    requestAnimationFrame(() => requestAnimationFrame(scroll));
  };
  /** The page begins at its top, as after any link. */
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
