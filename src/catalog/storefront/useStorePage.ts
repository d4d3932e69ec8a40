import { type CSSProperties, useCallback, useMemo } from "react";
import { getServiceChannel } from "../../goods/menu/schedulePrices";
import { getCatalogPromotionNotices } from "../../pos/promotions/catalogPromotions";
import type { CatalogModes } from "../catalogModes";
import type { CatalogRouteState } from "../catalogRouteState";
import type { OrderingModes } from "../orderingModes";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import { useBuyerCart } from "./cart/useBuyerCart";
import type { CatalogNavigation, EntryDetails } from "./catalogNavigation";
import type { GoodsLack } from "./checkout/checkoutRecords";
import type { StorefrontProduct } from "./storefrontProps";
import { useBuyerNotice } from "./useBuyerNotice";
import { useCatalogSteps } from "./useCatalogSteps";

/** The properties of a page that sells the catalog: the plain store page, or the designed online store. */
export interface StorePageProps {
  catalog: StorefrontCatalog;
  isCurrent: boolean;
  modes: CatalogModes;
  ordering: OrderingModes;
  products: readonly StorefrontProduct[];
  /** Reports that the store has less of a product than its catalog says. */
  learnLack: (lack: GoodsLack) => void;
  /** Loads the catalog again, because the store has changed it since. */
  reload: () => void;
  navigation: CatalogNavigation;
  view: CatalogRouteState;
  details: EntryDetails;
  now: number;
  themeStyle: CSSProperties;
  contactUrl: string;
  aboutPhotos: readonly string[];
}

export type StorePage = ReturnType<typeof useStorePage>;

/**
 * Holds what a buyer does on such a page in any style: where they go, what lies in their cart, and which notices they
 * get.
 */
export function useStorePage({ catalog, modes, ordering, products, navigation, view, now }: StorePageProps) {
  const campaigns = useMemo(() => getCatalogPromotionNotices(modes.campaigns, { now }), [modes, now]);
  const steps = useCatalogSteps({ catalog, products, navigation, view });
  const { notice, tell, dismiss } = useBuyerNotice();
  const { isRestaurant, isWholesale } = modes;
  const isAtTable = isRestaurant && getServiceChannel() === "table";
  const cartId = [catalog.id, isWholesale && "wholesale", isAtTable && "table"].filter(Boolean).join(":");
  const cart = useBuyerCart({ cartId, products, ordering, isRestaurant, tell, openProduct: steps.openProduct });
  const { openCart } = steps;
  const showCart = useCallback(() => {
    // The notice would only repeat what the cart shows.
    dismiss();
    openCart();
  }, [dismiss, openCart]);
  return { campaigns, steps, notice, tell, dismiss, cart, showCart };
}
