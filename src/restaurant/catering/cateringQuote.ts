import { toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { toLocalMinute } from "../../core/rules/dateTexts";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { CATERING_LIMITS, type CateringDetails, type CateringEvent, type CateringItem } from "./cateringEvent";

/** What somebody fills in about an event. `serviceAt` is the device's own time, as its field wants it. */
export interface CateringQuote extends CateringDetails {
  /** Missing for a new event, as is the revision. */
  id?: string;
  revision?: number;
}

const DAY_MS = 24 * 60 * 60_000;

export const createCateringItem = (): CateringItem => ({ productId: "", variantId: "", addonIds: [], quantity: 1 });

export const createEmptyCateringQuote = (): CateringQuote => ({
  eventName: "",
  customerName: "",
  customerPhone: "",
  kind: "catering",
  serviceAt: toLocalDateTimeInput(""),
  serviceMode: "pickup",
  guestCount: 10,
  venue: "",
  notes: "",
  items: [createCateringItem()],
});

/** The event as its form edits it. */
export function toCateringQuote(event: CateringEvent): CateringQuote {
  const { status, lines, total, orderNumber, ...quote } = event;
  const items = quote.items.length > 0 ? quote.items : [createCateringItem()];
  return { ...quote, items, serviceAt: toLocalDateTimeInput(event.serviceAt) };
}

/** Tomorrow at this hour for what is no time. */
export function toLocalDateTimeInput(moment: string): string {
  const time = Date.parse(moment);
  return toLocalMinute(Number.isNaN(time) ? Date.now() + DAY_MS : time);
}

/** Names what is asked for, so that the cloud knows it when it is sent again. */
export function buildCateringActionId(prefix: string): string {
  const id = globalThis.crypto?.randomUUID?.() ?? `${Date.now()}_${generateShortId()}`;
  return `${prefix}_${id}`.replace(/[^A-Za-z0-9_-]/g, "").slice(0, 100);
}

/** The sizes and kinds in which it is still served. */
export const listPresentations = (dish: InventoryProduct | undefined) =>
  (dish ? getSelectableVariants(dish) : []).filter(
    (variant) => variant.type !== "virtual" && toFields(variant).active !== false,
  );

export const listDishAddons = (dish: InventoryProduct | undefined) =>
  (dish?.addons ?? []).filter((addon) => addon && addon.type !== "custom");

/** Sets another dish. Choices made for the former one are dropped. */
export function chooseDish(item: CateringItem, dish: InventoryProduct | undefined): CateringItem {
  const [first] = listPresentations(dish);
  return { ...item, productId: dish?.id ?? "", variantId: first ? getVariantKey(first) : "", addonIds: [] };
}

export function toggleAddon(item: CateringItem, key: string): CateringItem {
  if (item.addonIds.includes(key)) return { ...item, addonIds: item.addonIds.filter((known) => known !== key) };
  return item.addonIds.length < CATERING_LIMITS.addons ? { ...item, addonIds: [...item.addonIds, key] } : item;
}

/**
 * Whether nobody waits for the event any more. One that was agreed with a customer stays visible after its day, until
 * somebody says how it ended.
 */
export function isCateringOver({ status, serviceAt }: CateringEvent): boolean {
  if (status === "completed" || status === "canceled") return true;
  return status === "quoted" && Date.parse(serviceAt) < Date.now() - DAY_MS;
}
