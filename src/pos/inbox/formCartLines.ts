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
import {
  applyPromotionToCartLine,
  listPosPromotionOptions,
  resolvePromotionPrompt,
} from "../promotions/cartPromotions";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import type { FormCampaignDecisions } from "./catalogOrderQuestion";

/** Of one thing, as much as a form can ask for. */
const MOST_UNITS = 99;

interface FormCart {
  lines: CartLine[];
  /** What can't be sold by now, by name. */
  leftOut: string[];
  /** What a campaign would price lower, as long as nobody was asked. */
  choices: CampaignChoice[];
}

type Counter = Pick<PosShell, "data" | "settings"> & Pick<PosSaleState, "cartCampaignDecision">;

/** What somebody chose in the customers' form, as it can be sold now: at the store's prices, and no more than there is. */
export function buildFormCartLines(order: Fields, counter: Counter, decisions: FormCampaignDecisions = {}): FormCart {
  const merged = new Map<string, CartLine>();
  const leftOut = new Set<string>();
  const choices: CampaignChoice[] = [];
  for (const selected of listSelectedProducts(order)) {
    const line = buildLine(selected, counter);
    if (typeof line === "string") {
      leftOut.add(line);
      continue;
    }
    const { priced, choice } = applyCampaign(line, counter, decisions);
    if (choice) choices.push(choice);
    const cartKey = getMergeKey(priced);
    const known = merged.get(cartKey);
    const quantity = Math.min((known?.quantity ?? 0) + priced.quantity, priced.stock ?? MOST_UNITS);
    const backorder = !priced.weightQuantity && {
      backorderQuantity: getBackorderQuantity(counter.settings, priced, quantity),
    };
    merged.set(cartKey, { ...priced, ...backorder, cartKey, quantity });
  }
  return { lines: sortManualCartItemsLast([...merged.values()]), leftOut: [...leftOut], choices };
}

export function listSelectedProducts(order: Fields): Fields[] {
  const { customerSnapshot, formAnswers, selectedProducts, items } = order;
  const lists = [selectedProducts, toFields(customerSnapshot).selectedProducts, toFields(formAnswers).selectedProducts];
  return asArray(lists.find(Array.isArray) ?? items).filter(isRecord);
}

/** The name of what can't be sold, in place of its line. */
function buildLine(selected: Fields, { data, settings }: Counter): CartLine | string {
  const { activeInventory: inventory } = data;
  const product = findProductById(inventory, firstText(selected.productId, selected.id, selected.inventoryId));
  if (!product || product.restaurantSoldOut) return sanitizePlainText(selected.name, 100) || "Un producto";
  const name = product.name || "Un producto";
  const variantId = firstText(selected.variantId);
  const variants = getSelectableVariants(product);
  const variant = findLineVariant(variants, { variantId }, "");
  if (variants.length > 0 ? !variant : variantId) return name;

  const soldWithoutStock = allowsPosSaleWithoutStock(product, settings);
  const chosen = { variantId: variant ? getVariantKey(variant) : "" };
  const available = getLineAvailableStock(product, chosen, inventory);
  const limit = soldWithoutStock ? MOST_UNITS : Math.floor(Math.max(0, available));
  const quantity = Math.min(limit, readQuantity(selected.quantity));
  if (quantity === 0) return name;
  // Of what is weighed, a unit is one of its measure: the whole is a single weighing.
  const weight = isWeightPricedProduct(product) ? quantity : 0;
  const line = buildCartLine(
    { product, variant, addons: [], code: "", isUncoded: false, weight },
    { available, soldWithoutStock, restaurantMode: settings.restaurantMode },
  );
  const ids = { id: product.id, productId: product.id, inventoryId: product.id };
  return { ...line, ...ids, image: getPhoto(product, variant), ...(!weight && { quantity, stock: limit }) };
}

const getPhoto = (product: InventoryProduct, variant?: ProductVariant) =>
  firstText(variant?.image, product.image, product.images?.[0]);

function readQuantity(asked: unknown): number {
  const quantity = Math.floor(Number(asked));
  return quantity >= 1 ? Math.min(MOST_UNITS, quantity) : 1;
}

/** As at the counter: a question, unless somebody has answered it for this cart or this product. */
function applyCampaign(
  line: CartLine,
  { settings, cartCampaignDecision }: Counter,
  decisions: FormCampaignDecisions,
): { priced: CartLine; choice?: CampaignChoice } {
  if (!settings.promotionCampaignsEnabled || settings.restaurantMode) return { priced: line };
  const campaigns = settings.promotionCampaigns;
  const options = listPosPromotionOptions({ campaigns, item: line, paymentMethod: "Efectivo" });
  const selectionKey = `${line.id}::${line.variantId ?? ""}`;
  const { shouldPrompt, option } = resolvePromotionPrompt({
    options,
    cartDecision: cartCampaignDecision,
    itemDecision: decisions[selectionKey] ?? "",
  });
  return {
    priced: option ? applyPromotionToCartLine(line, option) : line,
    ...(shouldPrompt && { choice: { selectionKey, productName: line.name, quantity: line.quantity, options } }),
  };
}
