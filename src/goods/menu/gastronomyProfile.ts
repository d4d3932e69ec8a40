import { type Fields, toFields } from "../../core/rules/cloudValues";
import { clampNumberOr, numberWithin } from "../../core/rules/rounding";
import { asArray, cutText, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { type ComboItem, type RestaurantMenuData, restaurantPriceChannels, type SchedulePrice } from "./menuData";
import { listMenuIds, toMenuId } from "./menuId";

/** What a restaurant says of a dish or drink: how it is made, what guests read of it, and what it costs where and when. */
export interface GastronomyProfile extends Omit<RestaurantMenuData, "availabilityReason" | "timeZone"> {
  productId: string;
  /** The restaurant's menu offers it. */
  enabled: boolean;
  manualSoldOut: boolean;
  soldOutReason: string;
  recipe: GastronomyRecipe;
}

/** The recipe for a batch, as it is cooked. */
export interface GastronomyRecipe {
  /** What is ordered takes its ingredients from the stock. */
  enabled: boolean;
  /** Portions that come of a batch. */
  yieldQuantity: number;
  yieldUnit: string;
  ingredients: RecipeIngredient[];
}

export interface RecipeIngredient {
  id: string;
  /** The inventory's component group that keeps it, and which of its components it is. */
  groupId: string;
  componentId: string;
  /** The amount for a batch, in this line's unit. */
  quantity: number;
  /** How many units of the stock one of this line's is. */
  conversionFactor: number;
  unit: string;
  /** The cost of one unit of the stock. */
  unitCost: number;
}

export const MOST_PROFILES = 500;
export const MOST_INGREDIENTS = 80;
export const MOST_COMBO_ITEMS = 20;
export const MOST_SCHEDULE_PRICES = 24;

/** Reads a profile that any version has stored or a form edits. Fields that this version doesn't know are kept. */
export function normalizeGastronomyProfile(stored: unknown): GastronomyProfile {
  const profile = toFields(stored);
  const modifierMinimum = Math.floor(clampNumberOr(0, profile.modifierMinimum, 0, 30));
  const usualMaximum = Math.max(1, modifierMinimum);
  const allergens = asArray(profile.allergens).map((allergen) => toText(allergen).trim());
  return {
    ...profile,
    productId: toMenuId(profile.productId),
    enabled: profile.enabled !== false,
    manualSoldOut: profile.manualSoldOut === true,
    soldOutReason: readLabel(profile.soldOutReason, 120),
    recipe: readRecipe(toFields(profile.recipe)),
    modifierMinimum,
    modifierMaximum: Math.floor(clampNumberOr(usualMaximum, profile.modifierMaximum, modifierMinimum, 30)),
    dietaryTags: listMenuIds(asArray(profile.dietaryTags)).slice(0, 12),
    allergens: [...new Set(allergens)].filter(Boolean).slice(0, 20),
    comboItems: asArray(profile.comboItems)
      .slice(0, MOST_COMBO_ITEMS)
      .map(readComboItem)
      .filter(({ productId }) => productId),
    prepMinutes: numberWithin(1, 180, 15)(profile.prepMinutes),
    channelPrices: readChannelPrices(toFields(profile.channelPrices)),
    schedulePrices: asArray(profile.schedulePrices).slice(0, MOST_SCHEDULE_PRICES).map(readSchedulePrice),
  };
}

/** The profile of a dish that nobody has described. */
export const createDefaultGastronomyProfile = (productId = ""): GastronomyProfile =>
  normalizeGastronomyProfile({ productId });

function readRecipe(recipe: Fields): GastronomyRecipe {
  return {
    enabled: recipe.enabled === true,
    yieldQuantity: clampNumberOr(1, recipe.yieldQuantity, 0.001, 100_000),
    yieldUnit: readLabel(recipe.yieldUnit, 30) || "porciones",
    ingredients: asArray(recipe.ingredients).slice(0, MOST_INGREDIENTS).map(readIngredient),
  };
}

function readIngredient(stored: unknown, index: number): RecipeIngredient {
  const ingredient = toFields(stored);
  return {
    id: toMenuId(ingredient.id) || `ingredient-${index + 1}`,
    groupId: toMenuId(ingredient.groupId || ingredient.componentGroupId),
    componentId: toMenuId(ingredient.componentId),
    quantity: clampNumberOr(0, ingredient.quantity, 0, 1e8),
    conversionFactor: clampNumberOr(1, ingredient.conversionFactor, 0.000001, 1_000_000),
    unit: readLabel(ingredient.unit, 30) || "unidad",
    unitCost: clampNumberOr(0, ingredient.unitCost, 0, 1e9),
  };
}

function readComboItem(stored: unknown): ComboItem {
  const item = toFields(stored);
  return {
    productId: toMenuId(item.productId),
    quantity: clampNumberOr(1, item.quantity, 0.001, 1_000),
    label: readLabel(item.label, 100),
  };
}

function readChannelPrices(stored: Fields): RestaurantMenuData["channelPrices"] {
  const prices = restaurantPriceChannels.map(({ value }) => [value, stored[value] ?? ""]);
  return Object.fromEntries(prices) as RestaurantMenuData["channelPrices"];
}

function readSchedulePrice(stored: unknown, index: number): SchedulePrice {
  const price = toFields(stored);
  const days = asArray(price.days).map(Number);
  const label = readLabel(price.label, 80) || `Horario ${index + 1}`;
  return {
    id: toMenuId(price.id) || `price-${index + 1}`,
    label,
    badge: readLabel(price.badge || label, 40),
    kind: price.kind === "happy_hour" ? "happy_hour" : "promotion",
    priority: numberWithin(0, 100, 0)(price.priority),
    enabled: price.enabled !== false,
    startsOn: readDay(price.startsOn),
    endsOn: readDay(price.endsOn),
    days: [...new Set(days)].filter((day) => day >= 0 && day <= 6),
    start: toText(price.start) || "00:00",
    end: toText(price.end) || "23:59",
    channels: listMenuIds(asArray(price.channels)),
    price: clampNumberOr(0, price.price, 0, 1e9),
  };
}

const readLabel = (stored: unknown, maxLength: number): string => cutText(toText(stored), maxLength);

function readDay(stored: unknown): string {
  const day = toText(stored);
  return /^\d{4}-\d{2}-\d{2}$/.test(day) ? day : "";
}

const readProfile = rememberPerRecord(normalizeGastronomyProfile as (stored: Fields) => GastronomyProfile);

/** Profiles by the product's id. Those of a restaurant are read once for all of its products. */
const indexProfiles = rememberPerRecord((restaurant: Fields): ReadonlyMap<string, Fields> => {
  const profiles = new Map<string, Fields>();
  for (const stored of asArray(restaurant.productGastronomyProfiles)) {
    const profile = toFields(stored);
    const productId = toMenuId(profile.productId);
    if (productId && !profiles.has(productId)) profiles.set(productId, profile);
  }
  return profiles;
});

/** What the restaurant says of a dish; undefined for one that nobody described. */
export function findGastronomyProfile(restaurant: unknown, productId: string): GastronomyProfile | undefined {
  const stored = indexProfiles(toFields(restaurant)).get(toMenuId(productId));
  return stored && readProfile(stored);
}

export const getProductGastronomyProfile = (restaurant: unknown, productId: string): GastronomyProfile =>
  findGastronomyProfile(restaurant, productId) ?? createDefaultGastronomyProfile(toMenuId(productId));

/** All profiles, in their order. */
export const listGastronomyProfiles = (restaurant: unknown): GastronomyProfile[] =>
  [...indexProfiles(toFields(restaurant)).values()].map(readProfile);
