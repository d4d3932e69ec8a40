import { type Fields, toFields } from "../../core/rules/cloudValues";
import { clampNumberOr, numberWithin } from "../../core/rules/rounding";
import { asArray, cutText, toText } from "../../core/rules/text";
import { listMenuIds, toMenuId } from "./menuId";

/** What guests are told of a dish besides its name, photo and price. */
export interface RestaurantMenuData {
  modifierMinimum: number;
  modifierMaximum: number;
  dietaryTags: string[];
  allergens: string[];
  comboItems: { productId: string; quantity: number; label: string }[];
  prepMinutes: number;
  /** Empty where the dish has its usual price. */
  channelPrices: Record<(typeof PRICE_CHANNELS)[number], unknown>;
  schedulePrices: SchedulePrice[];
  /** Why it can't be ordered; empty while it can. */
  availabilityReason: string;
  /** By which the schedule counts. */
  timeZone: string;
}

/** A price for some hours, such as the happy hour's. */
export interface SchedulePrice {
  id: string;
  label: string;
  badge: string;
  kind: "happy_hour" | "promotion";
  priority: number;
  enabled: boolean;
  /** Days as "2026-03-01"; empty for no limit. */
  startsOn: string;
  endsOn: string;
  /** 0 is Sunday. */
  days: number[];
  start: string;
  end: string;
  channels: string[];
  price: number;
}

const PRICE_CHANNELS = ["table", "pickup", "delivery", "counter"] as const;
const MOST_COMBO_ITEMS = 20;
const MOST_SCHEDULE_PRICES = 24;

/** From the dish's stored profile. */
export function readMenuData(profile: Fields): Omit<RestaurantMenuData, "availabilityReason" | "timeZone"> {
  const modifierMinimum = Math.floor(clampNumberOr(0, profile.modifierMinimum, 0, 30));
  const usualMaximum = Math.max(1, modifierMinimum);
  const allergens = asArray(profile.allergens).map((allergen) => toText(allergen).trim());
  return {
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

function readComboItem(stored: unknown) {
  const item = toFields(stored);
  return {
    productId: toMenuId(item.productId),
    quantity: clampNumberOr(1, item.quantity, 0.001, 1_000),
    label: readLabel(item.label, 100),
  };
}

function readChannelPrices(stored: Fields): RestaurantMenuData["channelPrices"] {
  const prices = PRICE_CHANNELS.map((channel) => [channel, stored[channel] ?? ""]);
  return Object.fromEntries(prices) as RestaurantMenuData["channelPrices"];
}

function readSchedulePrice(stored: unknown, index: number): SchedulePrice {
  const price = toFields(stored);
  const days = asArray(price.days).map(Number);
  return {
    id: toMenuId(price.id) || `price-${index + 1}`,
    label: readLabel(price.label, 80) || `Horario ${index + 1}`,
    badge: readLabel(price.badge || price.label, 40),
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

export function readLabel(stored: unknown, maxLength: number): string {
  return cutText(toText(stored), maxLength);
}

function readDay(stored: unknown): string {
  const day = toText(stored);
  return /^\d{4}-\d{2}-\d{2}$/.test(day) ? day : "";
}
