import { buildCatalogStateUrl } from "../../catalog/catalogRouteState";
import type { CatalogNavigation } from "../../catalog/storefront/catalogNavigation";
import { canAnimate } from "../../ui/gestures/animationSupport";

/** Buyers see the products that they ask for, from whichever of the store's pages they ask. */
export function createWayToProducts(
  navigation: CatalogNavigation,
  /** The page that has them, or their place on this one. */
  productsHref: string,
  selectCategory: (categoryId: string) => void,
) {
  const findProducts = () => document.getElementById("premium-products");
  const isElsewhere = productsHref.startsWith("/");
  const scroll = () => {
    const products = findProducts();
    products?.scrollIntoView({ behavior: canAnimate(products) ? "smooth" : "instant" });
  };
  // The page may have yet to draw them.
  const scrollThere = () => requestAnimationFrame(() => requestAnimationFrame(scroll));
  /** It begins at its top, as by any link. */
  const openPage = (address: string) => {
    navigation.follow(address);
    window.scrollTo({ top: 0, behavior: "instant" });
  };
  return {
    showProducts() {
      if (isElsewhere) openPage(productsHref);
      scrollThere();
    },
    showCategory(categoryId: string) {
      if (isElsewhere) {
        openPage(buildCatalogStateUrl({ categoryId }, new URL(productsHref, location.href).href));
      } else selectCategory(categoryId);
      scrollThere();
    },
  };
}
