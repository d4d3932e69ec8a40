import { isRecord } from "../../src/core/rules/cloudValues";
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { toAmount } from "../../src/core/rules/recordAmounts";
import { getDishCost, isCalledSoldOut } from "../../src/goods/menu/dishRecipe";
import {
  createDefaultGastronomyProfile,
  findGastronomyProfile,
  type GastronomyProfile,
  listGastronomyProfiles,
  MOST_PROFILES,
  normalizeGastronomyProfile,
} from "../../src/goods/menu/gastronomyProfile";
import { SOLD_OUT_REASON } from "../../src/goods/menu/recipeAvailability";
import { layChanges } from "../../src/store-settings/layChanges";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { readKitchen } from "../stock/orderedGoods";
import type { Restaurant } from "./openRestaurant";
import { tellOfOrders } from "./restaurantOrders";

/*
 * A restaurant describes its dishes in its settings, dish by dish. Only functions write these descriptions, because a
 * form that was opened earlier doesn't know what others have changed since. Whether a dish is sold out is stored with
 * the product: the kitchen marks it in the middle of the evening, and every till and menu reads it there.
 */

/**
 * Saves what somebody has changed of a dish since they opened it. What others have changed in the meantime stays, also
 * that the dish is sold out.
 */
export function saveDish(restaurant: Restaurant, request: PlainRecord): PlainRecord {
  const { settings, account, place } = restaurant;
  const typed = normalizeGastronomyProfile(request.profile);
  const { productId } = typed;
  if (!productId) throw refuse("Elige un plato o bebida.");
  const known = findGastronomyProfile(settings, productId);
  if (!known && listGastronomyProfiles(settings).length >= MOST_PROFILES) {
    throw refuse(`Puedes describir hasta ${MOST_PROFILES} platos y bebidas.`);
  }
  const product = findProduct(restaurant, productId);
  const manualSoldOut = product?.restaurantSoldOut === true || known?.manualSoldOut === true;
  const present = { ...(known ?? createDefaultGastronomyProfile(productId)), manualSoldOut };
  // A request that doesn't say what its sender saw can mark a dish as sold out, but can't take the mark back.
  const seen = isRecord(request.before) ? request.before : { ...present, manualSoldOut: false };
  const profile = normalizeGastronomyProfile(layChanges(typed, normalizeGastronomyProfile(seen), present));
  if (product) markProduct(restaurant, productId, profile.manualSoldOut);
  keepProfiles(restaurant, [
    ...listGastronomyProfiles(settings).filter((one) => one.productId !== productId),
    product ? leaveMarkOut(profile) : profile,
  ]);
  const served = profile.comboItems.map((item) => item.productId);
  const kitchen = readKitchen({ account, storeId: place.storeId, restaurant: settings }, served);
  // The same cost as in the menu's list: without a recipe, a dish costs what the inventory says.
  const plateCost = getDishCost(profile, kitchen) || toAmount(product?.cost);
  return { profile: { ...profile }, plateCost };
}

/**
 * Marks a dish as sold out, or as available again, for everybody at once: the tills, the waiters, the kitchen and the
 * guests.
 */
export function setSoldOut(restaurant: Restaurant, request: PlainRecord): PlainRecord {
  const { settings } = restaurant;
  const productId = readText(request, "productId");
  const soldOut = request.soldOut === true;
  const product = findProduct(restaurant, productId);
  if (!product) throw new ServiceError("NOT_FOUND", "Este plato o bebida ya no está en el inventario.");
  markProduct(restaurant, productId, soldOut);
  // Earlier versions marked the dish in its profile.
  if (findGastronomyProfile(settings, productId)?.manualSoldOut) {
    const profiles = listGastronomyProfiles(settings);
    keepProfiles(
      restaurant,
      profiles.map((one) => (one.productId === productId ? leaveMarkOut(one) : one)),
    );
  }
  return { productId, soldOut, reason: soldOut ? SOLD_OUT_REASON : "" };
}

/** Refuses a dish that somebody has called sold out. What was ordered before is still cooked. */
export function requireDish(restaurant: Restaurant, productId: string): void {
  const { settings, account, place } = restaurant;
  const kitchen = readKitchen({ account, storeId: place.storeId, restaurant: settings }, [productId]);
  const dish = kitchen.inventory.find(({ id }) => id === productId);
  if (dish && isCalledSoldOut(dish, kitchen)) throw refuse(`${dish.name} está agotado.`);
}

function findProduct({ account, place }: Restaurant, productId: string): PlainRecord | undefined {
  const product = productId ? account.get("inventory", productId) : undefined;
  return product?.storeId === place.storeId ? product : undefined;
}

function markProduct(restaurant: Restaurant, productId: string, restaurantSoldOut: boolean): void {
  const { account, draft } = restaurant;
  const product = account.get("inventory", productId) ?? {};
  if ((product.restaurantSoldOut === true) === restaurantSoldOut) return;
  account.update("inventory", productId, { restaurantSoldOut, updatedAt: draft.now });
  const news = { kind: "menu", place: readText(product, "name"), detail: restaurantSoldOut ? "sold-out" : "" } as const;
  tellOfOrders(restaurant, "menu", { movesStock: true, news });
}

/**
 * Removes the mark and its reason from the profile. The product has the mark now, and a reason that stayed here would
 * outlive it.
 */
const leaveMarkOut = (profile: GastronomyProfile): GastronomyProfile =>
  profile.manualSoldOut ? { ...profile, manualSoldOut: false, soldOutReason: "" } : profile;

/**
 * Saves the profiles without their default values, since all of them are in the store's one record, which each device
 * follows.
 */
function keepProfiles({ account, place }: Restaurant, profiles: readonly GastronomyProfile[]): void {
  account.merge("stores", place.storeId, { restaurant: { productGastronomyProfiles: profiles.map(leaveOutUsual) } });
}

function leaveOutUsual(profile: GastronomyProfile): PlainRecord {
  const usual: PlainRecord = { ...createDefaultGastronomyProfile(profile.productId), productId: "" };
  return Object.fromEntries(Object.entries(profile).filter(([name, value]) => !hasSameContent(value, usual[name])));
}
