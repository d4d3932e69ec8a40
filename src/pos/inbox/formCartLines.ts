/*
 * Turns the products that a customer chose in a form into cart lines. `buildFormCartLines` takes
 * each choice through `buildLine`, which looks up the stored product and limits the quantity, then
 * through `applyCampaign`, and finally merges equal lines. What can't be sold comes back as a
 * name, and a campaign nobody has decided on as a choice for the caller to ask about. Nothing here
 * changes the cart.
 */
import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, sanitizePlainText } from "../../core/rules/text";
import { allowsPosSaleWithoutStock } from "../../goods/model/productListing";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { findProductById } from "../../goods/stock/findProduct";
import { getLineAvailableStock } from "../../goods/stock/lineAvailability";
import { findLineVariant } from "../../goods/stock/lineMatching";
import { isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";
import { buildCartLine } from "../cart/buildCartLine";
import { getBackorderQuantity, getMergeKey } from "../cart/cartLines";
import type { CampaignChoice } from "../cart/cartOutcome";
import { sortManualCartItemsLast } from "../cart/manual/manualCartItems";
import { offerDish } from "../menu/menuOffer";
import {
  applyPromotionToCartLine,
  listPosPromotionOptions,
  resolvePromotionPrompt,
} from "../promotions/cartPromotions";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import type { FormCampaignDecisions } from "./catalogOrderQuestion";

/** The largest quantity of one product in a form. */
const MOST_UNITS = 99;

interface FormCart {
  lines: CartLine[];
  /** Names of products that can't be sold any more. */
  leftOut: string[];
  /** Products that a campaign would make cheaper, until somebody has decided. */
  choices: CampaignChoice[];
}

type Counter = Pick<PosShell, "data" | "settings"> & Pick<PosSaleState, "cartCampaignDecision" | "serviceMode">;

/**
 * The products chosen in the customers' form, as lines that can be sold now: at the store's prices, and no more than
 * there are.
 */
export function buildFormCartLines(order: Fields, counter: Counter, decisions: FormCampaignDecisions = {}): FormCart {
  // A key that is set again keeps its first place, so merged lines stay in the order of the form.
  const merged = new Map<string, CartLine>();
  const leftOut = new Set<string>();
  const choices: CampaignChoice[] = [];
  for (const selected of listSelectedProducts(order)) {
    const line = buildLine(selected, counter);
    if (typeof line === "string") {
      // A set, so a product that fails in two variants is named once.
      leftOut.add(line);
      continue;
    }
    const { priced, choice } = applyCampaign(line, counter, decisions);
    if (choice) choices.push(choice);
    // Taken after the campaign is applied, so the key is that of the line as it will be sold.
    const cartKey = getMergeKey(priced);
    const known = merged.get(cartKey);
    // The limit has to hold for the sum as well: with 3 in stock, lines of 3 and 1 would make 4
    // and are cut to 3.
    const quantity = Math.min((known?.quantity ?? 0) + priced.quantity, priced.stock ?? MOST_UNITS);
    // Recomputed from the merged quantity. A weighed line gets no such field, as spreading `false`
    // adds nothing.
    const backorder = !priced.weightQuantity && {
      backorderQuantity: getBackorderQuantity(counter.settings, priced, quantity),
    };
    merged.set(cartKey, { ...priced, ...backorder, cartKey, quantity });
  }
  return { lines: sortManualCartItemsLast([...merged.values()]), leftOut: [...leftOut], choices };
}

export function listSelectedProducts(order: Fields): Fields[] {
  const { customerSnapshot, formAnswers, selectedProducts, items } = order;
  // The first of these that is an array wins, even an empty one; `items` counts when none of them
  // is.
  const lists = [selectedProducts, toFields(customerSnapshot).selectedProducts, toFields(formAnswers).selectedProducts];
  return asArray(lists.find(Array.isArray) ?? items).filter(isRecord);
}

/** The name of what can't be sold, in place of its line. */
function buildLine(selected: Fields, { data, settings, serviceMode }: Counter): CartLine | string {
  const { activeInventory: inventory } = data;
  const stored = findProductById(inventory, firstText(selected.productId, selected.id, selected.inventoryId));
  const product = stored && offerDish(stored, { menu: settings.menu, serviceMode, inventory });
  // The product may be unknown here, so the name comes from the form, cleaned and cut to 100
  // characters.
  if (!product || product.restaurantSoldOut) return sanitizePlainText(selected.name, 100) || "Un producto";
  const name = product.name || "Un producto";
  const variantId = firstText(selected.variantId);
  const variants = getSelectableVariants(product);
  const variant = findLineVariant(variants, { variantId }, "");
  // A product with variants needs one that matches, and one without them must not be asked for in
  // a variant.
  if (variants.length > 0 ? !variant : variantId) return name;

  const soldWithoutStock = allowsPosSaleWithoutStock(product, settings);
  const chosen = { variantId: variant ? getVariantKey(variant) : "" };
  const available = getLineAvailableStock(product, chosen, inventory);
  // Whole units only: 2.7 in stock allows 2, and a negative stock allows none.
  const limit = soldWithoutStock ? MOST_UNITS : Math.floor(Math.max(0, available));
  const quantity = Math.min(limit, readQuantity(selected.quantity));
  // `readQuantity` gives at least 1, so zero means that there is no stock.
  if (quantity === 0) return name;
  // Of goods sold by weight, a unit means one kilogram or the like, and all of them are one weighing.
  const weight = isWeightPricedProduct(product) ? quantity : 0;
  const line = buildCartLine(
    { product, variant, addons: [], code: "", isUncoded: false, weight },
    { available, soldWithoutStock, restaurantMode: settings.restaurantMode },
  );
  const ids = { id: product.id, productId: product.id, inventoryId: product.id };
  // A weighed line keeps the quantity that `buildCartLine` gave it; the others get the limited
  // quantity, and the limit as their stock.
  return { ...line, ...ids, image: getPhoto(product, variant), ...(!weight && { quantity, stock: limit }) };
}

const getPhoto = (product: InventoryProduct, variant?: ProductVariant) =>
  firstText(variant?.image, product.image, product.images?.[0]);

function readQuantity(asked: unknown): number {
  const quantity = Math.floor(Number(asked));
  // Missing, unreadable, zero or negative amounts count as 1; 2.9 becomes 2 and 150 becomes 99.
  return quantity >= 1 ? Math.min(MOST_UNITS, quantity) : 1;
}

/** Applies a campaign as at the counter: it asks, unless somebody has already decided for this cart or product. */
function applyCampaign(
  line: CartLine,
  { settings, cartCampaignDecision }: Counter,
  decisions: FormCampaignDecisions,
): { priced: CartLine; choice?: CampaignChoice } {
  // Without campaigns, or in a restaurant, the line keeps its price and nobody is asked.
  if (!settings.promotionCampaignsEnabled || settings.restaurantMode) return { priced: line };
  const campaigns = settings.promotionCampaigns;
  const options = listPosPromotionOptions({ campaigns, item: line, paymentMethod: "Efectivo" });
  // Decisions come back under this same key, such as "shirt::m", so its form must match on both
  // sides.
  const selectionKey = `${line.id}::${line.variantId ?? ""}`;
  const { shouldPrompt, option } = resolvePromotionPrompt({
    options,
    cartDecision: cartCampaignDecision,
    itemDecision: decisions[selectionKey] ?? "",
  });
  // A line without an option keeps its price, also while its question is still open.
  return {
    priced: option ? applyPromotionToCartLine(line, option) : line,
    ...(shouldPrompt && { choice: { selectionKey, productName: line.name, quantity: line.quantity, options } }),
  };
}
