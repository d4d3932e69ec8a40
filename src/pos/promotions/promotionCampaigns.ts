import { toFields } from "../../core/rules/cloudValues";
import { getMoneyDecimals, roundMoney } from "../../core/rules/money";
import { clamp } from "../../core/rules/rounding";
import { asArray, getMonthKey, removeAccents, toText } from "../../core/rules/text";

/** A discount that the store defines once and that applies by itself. Its amounts can be paid in the store's money. */
export interface PromotionCampaign {
  id: string;
  name: string;
  type: "automatic" | "fixed_price";
  /** True if only buyers with the code get it. */
  requiresCode: boolean;
  code: string;
  percentage: number;
  scope: "all" | "products" | "category";
  productIds: string[];
  /** The prices of a campaign with fixed prices. */
  productPrices?: PromotionalPrice[];
  excludedProductIds: string[];
  categoryId: string;
  excludedCategoryIds: string[];
  excludeCashOnDelivery: boolean;
  excludeMadeToOrder: boolean;
  showCatalogNotice: boolean;
  minimumSubtotal: number;
  /** Local days, both included; empty for no limit. */
  startsAt: string;
  endsAt: string;
  status: "active" | "paused";
  channels: { pos: boolean; catalog: boolean };
  createdAt: string;
  updatedAt: string;
}

/** Takes the place of the product's own price; add-ons keep theirs. */
export interface PromotionalPrice {
  productId: string;
  promotionalPrice: number;
}

export const MAX_CAMPAIGNS = 10;
const MAX_PRODUCTS = 500;
const MAX_EXCLUDED_CATEGORIES = 100;
const MAX_KEY_LENGTH = 80;
const MAX_AMOUNT = 999_999_999;

/**
 * Campaigns by their stored list, since a catalog asks for the same ones once for each product. Lists are replaced,
 * never changed in place. Another number of decimals gives other amounts.
 */
const normalizedLists = new WeakMap<readonly unknown[], { decimals: number; campaigns: PromotionCampaign[] }>();

/** Reads a stored list. It never fails: entries that can't be a campaign are left out. */
export function normalizePromotionCampaigns(stored: unknown, { limit = MAX_CAMPAIGNS } = {}): PromotionCampaign[] {
  const list = asArray(stored);
  const decimals = getMoneyDecimals();
  const known = normalizedLists.get(list);
  const campaigns = known?.decimals === decimals ? known.campaigns : keepDistinctCampaigns(list);
  if (campaigns !== known?.campaigns) normalizedLists.set(list, { decimals, campaigns });
  return campaigns.slice(0, Math.min(MAX_CAMPAIGNS, Math.max(0, Math.floor(limit) || 0)));
}

/** Reads the campaigns of a store's record. Older ones keep them among their settings. */
export function readStorePromotions(store: object): StorePromotions {
  const record = toFields(store);
  const settings = toFields(record.settings);
  return {
    promotionCampaigns: normalizePromotionCampaigns(record.promotionCampaigns ?? settings.promotionCampaigns),
    promotionOffersTitle: normalizePromotionOffersTitle(record.promotionOffersTitle ?? settings.promotionOffersTitle),
  };
}

export interface StorePromotions {
  promotionCampaigns: PromotionCampaign[];
  /** The title above the offers in the public catalog. */
  promotionOffersTitle: string;
}

function keepDistinctCampaigns(list: readonly unknown[]): PromotionCampaign[] {
  const ids = new Set<string>();
  const codes = new Set<string>();
  return list.flatMap((record, index) => {
    // An empty entry, read as a campaign, would reduce the price of every product.
    if (typeof record !== "object" || record === null) return [];
    const campaign = normalizePromotionCampaign(record, index);
    const { id, requiresCode, code } = campaign;
    if (ids.has(id) || (requiresCode && (!code || codes.has(code)))) return [];
    ids.add(id);
    if (requiresCode) codes.add(code);
    return campaign;
  });
}

/** `index` is the campaign's place in the stored list, which names it when it has no id. */
export function normalizePromotionCampaign(stored: object, index = 0): PromotionCampaign {
  const record: StoredCampaign = stored;
  const isFixedPrice = record.type === "fixed_price";
  const requiresCode = requiresPromotionCode(record);
  const productPrices = isFixedPrice ? normalizePromotionProductPrices(record.productPrices) : undefined;
  const productIds =
    productPrices?.map(({ productId }) => productId) ??
    toDistinctKeys(record.productIds, normalizePromotionKey, MAX_PRODUCTS);
  const categoryId = slugifyCampaignKey(record.categoryId);
  const startsAt = normalizePromotionDate(record.startsAt);
  const endsAt = normalizePromotionDate(record.endsAt);
  const channels = toFields(record.channels);
  return {
    id: normalizePromotionKey(record.id) || `campaign_${index + 1}`,
    name: cleanPromotionText(record.name || getDefaultName(isFixedPrice, requiresCode), 80),
    type: isFixedPrice ? "fixed_price" : "automatic",
    requiresCode,
    code: requiresCode ? normalizePromotionCode(record.code) : "",
    percentage: clamp(Math.round(readNumber(record.percentage)), 1, 100),
    scope: isFixedPrice ? "products" : readScope(record.scope, productIds, categoryId),
    productIds,
    ...(productPrices && { productPrices }),
    excludedProductIds: toDistinctKeys(record.excludedProductIds, normalizePromotionKey, MAX_PRODUCTS),
    categoryId,
    excludedCategoryIds: toDistinctKeys(record.excludedCategoryIds, slugifyCampaignKey, MAX_EXCLUDED_CATEGORIES),
    excludeCashOnDelivery: record.excludeCashOnDelivery === true,
    excludeMadeToOrder: record.excludeMadeToOrder === true,
    showCatalogNotice: record.showCatalogNotice === true,
    minimumSubtotal: readPayableAmount(record.minimumSubtotal),
    startsAt,
    endsAt: endsAt && endsAt < startsAt ? startsAt : endsAt,
    status: record.status === "paused" ? "paused" : "active",
    channels: { pos: channels.pos !== false, catalog: channels.catalog !== false },
    createdAt: cleanPromotionText(record.createdAt, 40),
    updatedAt: cleanPromotionText(record.updatedAt, 40),
  };
}

/** A campaign as anything may have stored it: "code" was once a type of its own. */
type StoredCampaign = { [Field in keyof PromotionCampaign | "codeRequired"]?: unknown };

function requiresPromotionCode({ requiresCode, codeRequired, type }: StoredCampaign): boolean {
  return requiresCode === true || codeRequired === true || type === "code";
}

function getDefaultName(isFixedPrice: boolean, requiresCode: boolean): string {
  if (isFixedPrice) return "Precios promocionales";
  return requiresCode ? "Código de descuento" : "Descuento automático";
}

/** A campaign for some products, or one category, that names none is for everything. */
function readScope(stored: unknown, productIds: string[], categoryId: string): PromotionCampaign["scope"] {
  if (stored === "products" && productIds.length > 0) return "products";
  return stored === "category" && categoryId ? "category" : "all";
}

function normalizePromotionProductPrices(stored: unknown): PromotionalPrice[] {
  const prices = new Map<string, number>();
  for (const entry of asArray(stored).map(toFields)) {
    const productId = normalizePromotionKey(entry.productId) || normalizePromotionKey(entry.id);
    const price = readPayableAmount(entry.promotionalPrice);
    if (productId && price && !prices.has(productId)) prices.set(productId, price);
  }
  return [...prices].slice(0, MAX_PRODUCTS).map(([productId, promotionalPrice]) => ({ productId, promotionalPrice }));
}

/** The text in one line, without control characters. */
export function cleanPromotionText(value: unknown, maxLength = 120): string {
  return toText(value)
    .replace(/[\s\p{Cc}]+/gu, " ")
    .trim()
    .slice(0, maxLength);
}

/** The form of almost all ids. Recognising it saves work, since a store has thousands. */
const PLAIN_KEY = /^[\w-]{1,80}$/;

/** Ids of campaigns and products. */
export function normalizePromotionKey(value: unknown): string {
  if (typeof value === "string" && PLAIN_KEY.test(value)) return value;
  return cleanPromotionText(value)
    .replace(/[^\w-]/g, "")
    .slice(0, MAX_KEY_LENGTH);
}

/** Categories, which products name by id or by name. */
export function slugifyCampaignKey(value: unknown): string {
  return removeAccents(cleanPromotionText(value))
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, MAX_KEY_LENGTH);
}

/** "Ver-ano 20" and "VERANO20" are one code. */
export function normalizePromotionCode(value: unknown): string {
  return cleanPromotionText(value, 32)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, "")
    .slice(0, 24);
}

export function normalizePromotionOffersTitle(value: unknown): string {
  return cleanPromotionText(value, 60) || "Ofertas del día";
}

export function normalizePromotionDate(value: unknown): string {
  const day = cleanPromotionText(value, 10);
  return /^\d{4}-\d{2}-\d{2}$/.test(day) ? day : "";
}

/** The day on the device's own calendar, as campaigns write theirs; empty for no date. */
export function getLocalDateKey(date: Date): string {
  return Number.isNaN(date.getTime()) ? "" : `${getMonthKey(date)}-${String(date.getDate()).padStart(2, "0")}`;
}

function toDistinctKeys(stored: unknown, toKey: (value: unknown) => string, limit: number): string[] {
  return [...new Set(asArray(stored).map(toKey))].filter(Boolean).slice(0, limit);
}

const readNumber = (value: unknown): number => Number(toText(value)) || 0;

const readPayableAmount = (value: unknown): number => clamp(roundMoney(readNumber(value)), 0, MAX_AMOUNT);
