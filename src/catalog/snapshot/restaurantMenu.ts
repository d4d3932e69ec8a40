import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, sanitizePlainText } from "../../core/rules/text";
import type { SchedulePrice } from "../../goods/menu/menuData";
import { evaluateModifierSelection } from "../../goods/menu/modifierSelection";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { normalizePromotionDate } from "../../pos/promotions/promotionCampaigns";

const MOST_CHOICES = 30;
const USUAL_PREPARATION_MINUTES = 15;
const LONGEST_PREPARATION_MINUTES = 180;
/** More than any dish has by itself, since a combo tells all of its dishes'. */
const MOST_ALLERGENS = 100;

/**
 * Returns what guests read about a dish besides its price: the choices, what it contains, and when it costs less.
 * Undefined for a dish that nobody has described. Empty values are there too, since they replace what an older menu says.
 * `addons` are the extras that guests are offered.
 */
export function readDishMenu({ restaurantMenu }: Pick<InventoryProduct, "restaurantMenu">, addons: readonly unknown[]) {
  if (!restaurantMenu) return undefined;
  const menu = toFields(restaurantMenu);
  const prepMinutes = toAmount(menu.prepMinutes) || USUAL_PREPARATION_MINUTES;
  return {
    // An open page may still show extras that have been deleted, and must not ask for them.
    modifierMinimum: evaluateModifierSelection({ restaurantMenu, addons }, []).minimum,
    modifierMaximum: Math.min(MOST_CHOICES, toAmount(menu.modifierMaximum)),
    dietaryTags: readTexts(menu.dietaryTags, 12, 40),
    allergens: readTexts(menu.allergens, MOST_ALLERGENS, 60),
    comboItems: readComboItems(menu.comboItems),
    prepMinutes: Math.min(LONGEST_PREPARATION_MINUTES, Math.max(1, prepMinutes)),
    channelPrices: readChannelPrices(toFields(menu.channelPrices)),
    schedulePrices: readSchedulePrices(menu.schedulePrices),
    availabilityReason: sanitizePlainText(menu.availabilityReason, 120),
    timeZone: sanitizePlainText(menu.timeZone, 80) || "America/Bogota",
  };
}

function readTexts(stored: unknown, limit: number, maxLength: number): string[] {
  const texts = asArray(stored).slice(0, limit);
  return texts.map((text) => sanitizePlainText(text, maxLength)).filter(Boolean);
}

function readComboItems(stored: unknown) {
  const items = asArray(stored).slice(0, 20).map(toFields);
  return items
    .map(({ productId, quantity, label }) => ({
      productId: sanitizePlainText(productId, 160),
      quantity: toAmount(quantity),
      label: sanitizePlainText(label, 100),
    }))
    .filter(({ productId }) => productId);
}

/** Reads the prices for the ways to order. An empty one or 0 means that the dish has its normal price there. */
function readChannelPrices(stored: Fields) {
  const read = (price: unknown) => (price === "" || price === null ? null : toAmount(price));
  const { table, pickup, delivery, counter } = stored;
  return { table: read(table), pickup: read(pickup), delivery: read(delivery), counter: read(counter) };
}

function readSchedulePrices(stored: unknown) {
  const entries = asArray(stored).slice(0, 24).map(toFields);
  return entries.map(readSchedulePrice).filter(({ id, price }) => id && price > 0);
}

function readSchedulePrice(entry: Fields): SchedulePrice {
  return {
    id: sanitizePlainText(entry.id, 80),
    label: sanitizePlainText(entry.label, 80),
    badge: sanitizePlainText(firstText(entry.badge, entry.label), 40),
    kind: entry.kind === "happy_hour" ? "happy_hour" : "promotion",
    priority: Math.min(100, Math.max(0, Math.round(Number(entry.priority)) || 0)),
    enabled: entry.enabled !== false,
    startsOn: normalizePromotionDate(entry.startsOn),
    endsOn: normalizePromotionDate(entry.endsOn),
    days: asArray(entry.days)
      .slice(0, 7)
      .map(Number)
      .filter((day) => Number.isInteger(day) && day >= 0 && day <= 6),
    start: sanitizePlainText(entry.start, 5),
    end: sanitizePlainText(entry.end, 5),
    channels: asArray(entry.channels)
      .slice(0, 4)
      .map((channel) => sanitizePlainText(channel, 20)),
    price: toAmount(entry.price),
  };
}
