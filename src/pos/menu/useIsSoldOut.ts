import { useMemo } from "react";
import { findProductById } from "../../goods/stock/findProduct";
import type { CartLine } from "../../sales/records/cartLine";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { offerDish } from "./menuOffer";

/** Whether the kitchen ran out of a dish after it came into the cart. */
export function useIsSoldOut({ productId, id }: CartLine): boolean {
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const menu = usePosShell(({ settings }) => settings.menu);
  const serviceMode = usePosSale((state) => state.serviceMode);
  return useMemo(() => {
    const dish = menu && findProductById(inventory, productId || id);
    return dish !== undefined && offerDish(dish, { menu, serviceMode, inventory }).restaurantSoldOut === true;
  }, [inventory, menu, serviceMode, productId, id]);
}
