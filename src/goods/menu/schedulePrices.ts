/*
 * Works out what a dish costs for a way of ordering at a given moment. A product without a
 * restaurant menu keeps its plain price; otherwise the lowest size price comes first if all sizes
 * have their own, then the best offer in force, then the channel's price. Offers are judged by the
 * wall clock of the dish's time zone. A caller that leaves out the channel or the moment gets the
 * one in the page's address and the present.
 */
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, sanitizePlainText, toText } from "../../core/rules/text";
import { readWallClock } from "../../core/rules/wallClock";
import type { InventoryProduct } from "../model/productRecord";
import type { SchedulePrice, ServiceChannel } from "./menuData";
import { findLowestSizePrice } from "./sizePrices";

const CHANNELS_IN_ADDRESS: Partial<Record<string, ServiceChannel>> = {
  mesa: "table",
  table: "table",
  domicilio: "delivery",
  delivery: "delivery",
  recoger: "pickup",
  pickup: "pickup",
};

/** The way of ordering that the page's address names: the code on a table opens `?servicio=mesa`. */
export function getServiceChannel(query = globalThis.location?.search): ServiceChannel {
  // Without a page there is no query, and the order counts as one at the counter.
  return CHANNELS_IN_ADDRESS[new URLSearchParams(query).get("servicio") ?? ""] ?? "counter";
}

export interface PriceOccasion {
  channel?: ServiceChannel;
  now?: Date;
}

export type PricedDish = Pick<InventoryProduct, "price" | "restaurantMenu" | "variants">;

/** What a dish costs less at certain hours. */
interface RestaurantSchedulePromotion {
  id: string;
  label: string;
  badge: string;
  kind: "happy_hour" | "promotion";
  price: number;
  regularPrice: number;
  savings: number;
}

export function getRestaurantSchedulePromotion(
  dish: PricedDish,
  { channel = getServiceChannel(), now = new Date() }: PriceOccasion = {},
): RestaurantSchedulePromotion | null {
  const entries: SchedulePrice[] = asArray(dish.restaurantMenu?.schedulePrices);
  // Where all sizes have their own price, nobody pays the dish's, so an offer on it would lower
  // nothing.
  if (entries.length === 0 || findLowestSizePrice(dish) !== undefined) return null;
  const clock = readWallClock(now, dish.restaurantMenu?.timeZone);
  // Filtering makes a new array, so sorting leaves the stored list in its order.
  const [best] = entries
    .filter((entry) => toAmount(entry.price) > 0 && isForChannel(entry, channel) && isInForce(entry, clock))
    .sort(compareOffers);
  if (!best) return null;
  const price = toAmount(best.price);
  // Savings count from the channel's price: 11,000 at the table and an offer of 9,000 save 2,000.
  const regularPrice = getChannelPrice(dish, channel);
  const label = sanitizePlainText(best.label, 80);
  return {
    id: toText(best.id),
    label: label || "Promoción",
    badge: sanitizePlainText(best.badge, 40) || label.slice(0, 40) || "Promoción",
    kind: best.kind === "happy_hour" ? "happy_hour" : "promotion",
    price,
    regularPrice,
    savings: Math.max(0, regularPrice - price),
  };
}

/** What one costs now when it is ordered in this way: the smallest size, where each has its own price. */
export function getDishPrice(dish: PricedDish, occasion: PriceOccasion = {}): number {
  if (!dish.restaurantMenu) return toAmount(dish.price);
  const sizePrice = findLowestSizePrice(dish);
  if (sizePrice !== undefined) return sizePrice;
  // Settled once, so that the offer and the fallback price are for the same channel.
  const channel = occasion.channel ?? getServiceChannel();
  return getRestaurantSchedulePromotion(dish, { ...occasion, channel })?.price ?? getChannelPrice(dish, channel);
}

/** The price for this way of ordering, without the offers of the hour. */
function getChannelPrice({ price, restaurantMenu }: PricedDish, channel: ServiceChannel): number {
  // An empty or zero channel price means there is none, and the usual price holds.
  return toAmount(restaurantMenu?.channelPrices?.[channel]) || toAmount(price);
}

/**
 * Lowest price first, then the higher priority; the id settles a tie, whatever the stored order.
 */
function compareOffers(one: SchedulePrice, other: SchedulePrice): number {
  return (
    toAmount(one.price) - toAmount(other.price) ||
    toAmount(other.priority) - toAmount(one.priority) ||
    (one.id < other.id ? -1 : 1)
  );
}

/**
 * An offer that lists no channels holds for all of them.
 */
function isForChannel({ channels }: SchedulePrice, channel: ServiceChannel): boolean {
  return asArray(channels).length === 0 || channels.includes(channel);
}

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** After midnight, a Friday's happy hour from 22:00 to 02:00 is still Friday's. */
function isInForce({ enabled, start, end, days, startsOn, endsOn }: SchedulePrice, clock: Date): boolean {
  // The clock carries the local time in its UTC fields, so 23:30 gives minute 1410.
  const minute = Math.floor((clock.getTime() % DAY_MS) / MINUTE_MS);
  const [from, until] = [readMinuteOfDay(start), readMinuteOfDay(end)];
  const crossesMidnight = from > until;
  // The end is excluded. From 22:00 to 02:00 is 1320 to 120, so either side of midnight will do;
  // equal times never match.
  const isWithinHours = crossesMidnight ? minute >= from || minute < until : minute >= from && minute < until;
  if (enabled === false || !isWithinHours) return false;

  // At 01:59 on Saturday this steps back to Friday, whose weekday and date are then checked.
  const began = new Date(clock.getTime() - (crossesMidnight && minute < until ? DAY_MS : 0));
  const date = began.toISOString().slice(0, 10);
  const isDay = asArray(days).length === 0 || days.includes(began.getUTCDay());
  // ISO dates sort as text. Both ends are included, and an empty one sets no limit.
  return isDay && (!startsOn || date >= startsOn) && (!endsOn || date <= endsOn);
}

/**
 * 22:30 gives 1350. A part that is missing or no number counts as 0, so an empty time is midnight.
 */
function readMinuteOfDay(time: unknown): number {
  const [hours, minutes] = toText(time).split(":").map(Number);
  return (hours || 0) * 60 + (minutes || 0);
}
