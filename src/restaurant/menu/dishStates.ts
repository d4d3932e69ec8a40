import { getDishAvailability } from "../../goods/menu/dishOffer";
import { getDishCost, type Kitchen } from "../../goods/menu/dishRecipe";
import {
  findGastronomyProfile,
  getProductGastronomyProfile,
  listGastronomyProfiles,
} from "../../goods/menu/gastronomyProfile";
import { toMenuId } from "../../goods/menu/menuId";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listMenuItems } from "./menuItems";

/** How a dish stands now, for whoever looks after the menu. */
export interface DishState {
  productId: string;
  name: string;
  /** True if somebody has marked it, and can take that back. */
  isMarked: boolean;
  /** True if it is no longer in the inventory, or no longer a dish. */
  isGone: boolean;
  text: string;
  isFine: boolean;
}

export function describeDish(dish: InventoryProduct, kitchen: Kitchen): DishState {
  const profile = findGastronomyProfile(kitchen.restaurant, dish.id);
  const { portions, available } = getDishAvailability(dish, kitchen);
  const isMarked = dish.restaurantSoldOut === true || profile?.manualSoldOut === true;
  const isHidden = profile?.enabled === false;
  const describe = () => {
    if (isHidden) return "Oculto del menú del restaurante";
    if (isMarked) return "Agotado/86 manual";
    if (!available && portions !== 0) return "Falta un plato del combo";
    if (portions === null) return "Disponibilidad manual";
    return `${portions} porciones posibles`;
  };
  const isFine = available && !isHidden;
  return { productId: dish.id, name: dish.name, isMarked, isGone: false, text: describe(), isFine };
}

export interface DescribedDish extends DishState {
  cost: number;
}

/** Dishes that the restaurant has described, in that order, and then others that are sold out. */
export function listDescribedDishes(kitchen: Kitchen): DescribedDish[] {
  const dishes = new Map(listMenuItems(kitchen.inventory).map((dish) => [toMenuId(dish.id), dish]));
  const described = listGastronomyProfiles(kitchen.restaurant).map(({ productId }) => productId);
  const marked = [...dishes.values()].filter(({ restaurantSoldOut }) => restaurantSoldOut === true);
  return [...new Set([...described, ...marked.map(({ id }) => toMenuId(id))])].map((productId) => {
    const dish = dishes.get(productId);
    const profile = getProductGastronomyProfile(kitchen.restaurant, productId);
    const state = describeDish(dish ?? { id: productId, name: "Plato o bebida retirado" }, kitchen);
    return { ...state, isGone: !dish, cost: getDishCost(profile, kitchen) || Number(dish?.cost) || 0 };
  });
}
