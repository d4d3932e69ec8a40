import { clampNumberOr } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import type { RestaurantMenuData } from "./menuData";
import { toMenuId } from "./menuId";

/** What a restaurant can serve right now: its catalog was published before the kitchen ran out of something. */
export interface MenuAvailability {
  /** Stays the same as long as nothing changes. */
  version: string;
  /** Empty for whoever knows this version already. */
  products: DishAvailability[];
}

export interface DishAvailability {
  productId: string;
  stock: number;
  restaurantSoldOut: boolean;
  restaurantMenu?: Partial<RestaurantMenuData>;
  /** What it costs now: a page can be open since before the restaurant changed that. */
  prices?: PublishedPrices;
}

/** The prices of a dish, and those of its sizes and extras by their ids. */
export interface PublishedPrices {
  price: number;
  variants: { id: string; price: number; hasOwnPrice?: true }[];
  addons: { id: string; price: number }[];
}

interface MenuItem {
  id: string;
  price?: number;
  variants?: { id: string }[];
  addons?: { id: string }[];
  restaurantMenu?: Partial<RestaurantMenuData>;
}

interface MenuCatalog {
  items: MenuItem[];
  restaurantMenuAvailabilityVersion?: string;
}

/** Dishes that it doesn't name stay as they were published. */
export function applyMenuAvailabilitySnapshot<Catalog extends MenuCatalog>(
  catalog: Catalog,
  { version, products }: MenuAvailability,
): Catalog {
  const dishes = new Map(products.map((dish) => [toMenuId(dish.productId), dish]));
  dishes.delete("");
  if (dishes.size === 0) return catalog;
  const items = catalog.items.map((item) => {
    const dish = dishes.get(toMenuId(item.id));
    if (!dish) return item;
    const isSoldOut = dish.restaurantSoldOut === true;
    return {
      ...item,
      stock: clampNumberOr(0, dish.stock, 0, Number.MAX_SAFE_INTEGER),
      restaurantSoldOut: isSoldOut,
      madeToOrder: !isSoldOut,
      allowSaleWithoutStock: !isSoldOut,
      ...(dish.prices && applyPrices(item, dish.prices)),
      // Where nothing describes the dish, guests would read an empty box.
      ...(dish.restaurantMenu && { restaurantMenu: { ...item.restaurantMenu, ...dish.restaurantMenu } }),
    };
  });
  return { ...catalog, items, restaurantMenuAvailabilityVersion: toText(version) };
}

const applyPrices = ({ variants, addons }: MenuItem, prices: PublishedPrices) => ({
  price: prices.price,
  ...(variants && { variants: variants.map((variant) => applyPrice(variant, prices.variants)) }),
  ...(addons && { addons: addons.map((addon) => applyPrice(addon, prices.addons)) }),
});

function applyPrice<Part extends { id: string }>(part: Part, prices: PublishedPrices["variants"]): Part {
  const found = prices.find(({ id }) => id === part.id);
  // A size that has no price of its own any more costs what its dish does.
  return found ? { ...part, price: found.price, hasOwnPrice: found.hasOwnPrice } : part;
}
