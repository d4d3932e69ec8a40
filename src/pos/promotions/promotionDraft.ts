/*
 * Turns campaigns into editable drafts and keeps one unfinished new campaign per store on the
 * device. The editing functions return a new draft and keep productIds and productPrices in step,
 * so callers should change products and type through them. Storage takes drafts with an empty id
 * alone. A read checks the age, restores the fields against the blank draft, drops deleted
 * products and returns nothing if no content is left.
 */
import { toFields } from "../../core/rules/cloudValues";
import { drawRandomCharacters } from "../../core/rules/codes";
import { hasSameContent } from "../../core/rules/fingerprint";
import { asArray, toText } from "../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import type { CampaignProducts } from "./campaignProducts";
import type { PromotionCampaign } from "./promotionCampaigns";

/** A campaign while somebody writes it. Its numbers are what they typed. */
export interface CampaignDraft extends Omit<PromotionCampaign, "percentage" | "minimumSubtotal" | "productPrices"> {
  percentage: string;
  minimumSubtotal: string;
  /** A price for each product, if the campaign has fixed prices. */
  productPrices: TypedPrice[];
  /**
   * Belongs to the draft alone: opening or restoring derives it from whether excludedCategoryIds
   * has entries.
   */
  excludeCategoriesEnabled: boolean;
}

interface TypedPrice {
  productId: string;
  promotionalPrice: string;
}

/**
 * Also the measure for other functions: restoreFields takes field names and types from it, and a
 * draft equal to it counts as empty. A new field needs a default of the right type here, and
 * another default percentage changes which drafts count as untouched.
 */
export function createBlankPromotionCampaign(): CampaignDraft {
  return {
    id: "",
    name: "",
    type: "automatic",
    requiresCode: false,
    code: "",
    percentage: "10",
    scope: "all",
    productIds: [],
    productPrices: [],
    excludedProductIds: [],
    categoryId: "",
    excludedCategoryIds: [],
    excludeCategoriesEnabled: false,
    excludeCashOnDelivery: false,
    excludeMadeToOrder: false,
    showCatalogNotice: false,
    minimumSubtotal: "",
    startsAt: "",
    endsAt: "",
    status: "active",
    channels: { pos: true, catalog: true },
    createdAt: "",
    updatedAt: "",
  };
}

export function createPromotionCampaignId(): string {
  // randomUUID is absent in older browsers and on pages without a secure context, hence the
  // optional calls and the fallback to the clock with random characters.
  const uuid = globalThis.crypto?.randomUUID?.();
  return `campaign_${uuid ? uuid.replaceAll("-", "").slice(0, 18) : `${Date.now()}_${drawRandomCharacters(7)}`}`;
}

export function openPromotionCampaign(campaign: PromotionCampaign, products: CampaignProducts): CampaignDraft {
  const prices = asArray(campaign.productPrices);
  // A minimum of 0 opens as an empty text, so the form shows no number where there is no limit.
  return keepKnownProducts(
    {
      ...campaign,
      percentage: String(campaign.percentage),
      minimumSubtotal: campaign.minimumSubtotal ? String(campaign.minimumSubtotal) : "",
      productPrices: prices.map((price) => ({ ...price, promotionalPrice: String(price.promotionalPrice) })),
      excludeCategoriesEnabled: campaign.excludedCategoryIds.length > 0,
    },
    products,
  );
}

/** Products can be deleted while a campaign names them. */
export function keepKnownProducts(draft: CampaignDraft, products: CampaignProducts): CampaignDraft {
  const isKnown = (id: string) => products.has(id);
  // Going through chooseCampaignProducts also removes the price rows of deleted products.
  return {
    ...chooseCampaignProducts(draft, draft.productIds.filter(isKnown)),
    excludedProductIds: draft.excludedProductIds.filter(isKnown),
  };
}

/** A product keeps the price that was typed for it. */
export function chooseCampaignProducts(draft: CampaignDraft, productIds: string[]): CampaignDraft {
  if (draft.type !== "fixed_price") return { ...draft, productIds };
  const typed = new Map(draft.productPrices.map(({ productId, promotionalPrice }) => [productId, promotionalPrice]));
  // The rows follow productIds in content and order: with "2000" typed for "rice", choosing "gift"
  // and "rice" gives "" and "2000". The price of a product that is taken out is lost.
  const productPrices = productIds.map((id) => ({ productId: id, promotionalPrice: typed.get(id) ?? "" }));
  return { ...draft, productIds, productPrices };
}

/** Fixed prices are always those of some products, which leaves nothing to exclude. */
export function changeCampaignType(draft: CampaignDraft, type: CampaignDraft["type"]): CampaignDraft {
  // Typed prices are dropped here, but the scope and the chosen products stay as they were.
  if (type !== "fixed_price") return { ...draft, type, productPrices: [] };
  // The new type has to be in the draft before this call, because chooseCampaignProducts builds
  // price rows for fixed prices alone.
  return chooseCampaignProducts({ ...draft, type, scope: "products", ...nothingExcluded }, draft.productIds);
}

/**
 * Drafts that spread this share its two arrays, so the lists must be replaced and not changed in
 * place.
 */
export const nothingExcluded = { excludedProductIds: [], excludedCategoryIds: [], excludeCategoriesEnabled: false };

const DRAFT_LIFE_MS = 7 * 24 * 60 * 60 * 1_000;
const getDraftKey = (storeId: string) => `quorvi-promotion-campaign-draft-v1:${storeId}`;

/** The new campaign that somebody began on this device, however they left it. */
export function readPromotionDraft(storeId: string, products: CampaignProducts): CampaignDraft | undefined {
  const { draft, updatedAt } = toFields(readStoredJson(getDraftKey(storeId)));
  const ageMs = Date.now() - Date.parse(toText(updatedAt));
  // Negated on purpose of NaN: an unreadable date makes every comparison false, so such a draft is
  // removed too, which `ageMs > DRAFT_LIFE_MS` would let through.
  if (!(ageMs <= DRAFT_LIFE_MS)) {
    removePromotionDraft(storeId);
    return undefined;
  }
  const restored = keepKnownProducts(restoreFields(toFields(draft)), products);
  return hasPromotionCampaignDraftContent(restored) ? restored : undefined;
}

/** Restores each field that has the right type: another version may have written it. */
function restoreFields(stored: Record<string, unknown>): CampaignDraft {
  const blank = createBlankPromotionCampaign();
  // Walking the blank's fields drops stored names that it lacks and fills in those that are
  // missing.
  const kept = Object.entries(blank).map(([name, empty]) => {
    // A percentage stored as the number 20 becomes "20", the text that a draft needs.
    const value = typeof stored[name] === "number" ? String(stored[name]) : stored[name];
    // Arrays and null are both "object" to typeof, so the second test keeps null or a plain object
    // out of a list field. The elements of a list are not checked.
    return [name, typeof value === typeof empty && Array.isArray(value) === Array.isArray(empty) ? value : empty];
  });
  // The empty id keeps this a new campaign. Channels return to their defaults, since the type test
  // above would accept null or an object of another shape.
  const draft = { ...(Object.fromEntries(kept) as CampaignDraft), id: "", channels: blank.channels };
  return { ...draft, excludeCategoriesEnabled: draft.excludedCategoryIds.length > 0 };
}

/** Stores the draft of a new campaign. Somebody who changes an existing one leaves it as it was. */
export function keepPromotionDraft(storeId: string, draft: CampaignDraft): void {
  if (!storeId || draft.id) return;
  // Clearing the form also deletes the draft stored before, which would otherwise come back at the
  // next read.
  if (!hasPromotionCampaignDraftContent(draft)) removePromotionDraft(storeId);
  else writeStored(getDraftKey(storeId), JSON.stringify({ draft, updatedAt: new Date().toISOString() }));
}

export function removePromotionDraft(storeId: string): void {
  removeStored(getDraftKey(storeId));
}

function hasPromotionCampaignDraftContent(draft: CampaignDraft): boolean {
  return !draft.id && !hasSameContent(readContent(draft), readContent(createBlankPromotionCampaign()));
}

/**
 * Compares by meaning: blanks around texts don't count, and "" and "0" are the same minimum. The
 * switch for excluded categories is left out, so turning it on without choosing one is no content.
 */
function readContent({ name, code, percentage, minimumSubtotal, excludeCategoriesEnabled, ...rest }: CampaignDraft) {
  return {
    ...rest,
    texts: [name.trim(), code.trim()],
    numbers: [Number(percentage), Number(minimumSubtotal)],
  };
}
