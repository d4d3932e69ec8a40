import { createCategoryFinder, readCatalogSource } from "../../src/catalog/snapshot/buildSnapshot";
import { createProductPreparer } from "../../src/catalog/snapshot/offeredProducts";
import { mapSnapshotProduct } from "../../src/catalog/snapshot/snapshotProducts";
import type { SnapshotProduct } from "../../src/catalog/snapshot/snapshotRecord";
import { getMostToOrder } from "../../src/catalog/storefront/products/detail/productChoice";
import { countOrderableUnits } from "../../src/catalog/storefront/products/productState";
import { buildWholesaleCatalogItems, isWholesaleOnlinePaymentAllowed } from "../../src/catalog/wholesaleItems";
import { buildCartLineKey } from "../../src/core/rules/cartLineKey";
import { canSellWithoutStock } from "../../src/core/rules/productCodes";
import { subtractAmount, sumPrices } from "../../src/core/rules/recordAmounts";
import { sum } from "../../src/core/rules/rounding";
import { asArray, toText } from "../../src/core/rules/text";
import { getColombianNoon } from "../../src/core/rules/wallClock";
import type { ServiceChannel } from "../../src/goods/menu/menuData";
import { evaluateModifierSelection } from "../../src/goods/menu/modifierSelection";
import { findProductVariant, getLineUnitPrice, getSelectedAddons } from "../../src/goods/menu/productPrices";
import { getAddonKey, getAddonPrice } from "../../src/goods/model/productAddons";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { isPublicProduct } from "../../src/goods/model/publicProduct";
import { getSelectableVariants } from "../../src/goods/model/selectableVariants";
import { normalizeCatalogWholesaleSettings } from "../../src/goods/model/wholesaleSettings";
import { UNLIMITED_STOCK } from "../../src/goods/stock/availableStock";
import { getLineAvailableStock } from "../../src/goods/stock/lineAvailability";
import { describeAmount, getWeightUnit, isWeightPricedProduct } from "../../src/goods/stock/productWeightPricing";
import { findStockConflicts, getMaxAddableQuantity } from "../../src/goods/stock/stockConflicts";
import { buildCartLine } from "../../src/pos/cart/buildCartLine";
import { type AppliedPromotionSnapshot, toPromotionCampaignSnapshot } from "../../src/pos/promotions/appliedPromotion";
import { getCampaignUnitPrice } from "../../src/pos/promotions/campaignDiscount";
import type { PromotionCampaign } from "../../src/pos/promotions/promotionCampaigns";
import { chooseLargerDiscount, evaluatePromotionCampaigns } from "../../src/pos/promotions/promotionEvaluation";
import { readPromotionLine } from "../../src/pos/promotions/promotionLine";
import type { CartLine } from "../../src/sales/records/cartLine";
import type { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";
import type { OpenShop } from "./openShop";
import { refuseOrder } from "./refusals";

/** What a buyer's cart costs by the store's current records, whatever the buyer's page shows. */
export interface PricedCart {
  /** The lines as a till has them, each with the price that is to be paid. */
  lines: CartLine[];
  originalSubtotal: number;
  discountAmount: number;
  /** What the goods cost after all discounts. */
  subtotal: number;
  promotion: AppliedPromotionSnapshot | null;
  /** False for smaller wholesale orders, which are settled with the store. */
  mayPayOnline: boolean;
  hasMadeToOrder: boolean;
}

interface Occasion {
  channel: ServiceChannel;
  /** Set for orders that are paid at the door, since some campaigns don't apply to them. */
  paymentMethod?: string;
  /** Set for waiters, who also sell what the public menu doesn't show. */
  isByStaff?: true;
  /** True when nothing is ordered yet, so that the stock that is left today doesn't matter. */
  isQuote?: boolean;
}

type PricingShop = Pick<OpenShop, "listProducts" | "place" | "store" | "settings" | "isRestaurant" | "now">;

const MOST_LINES = 100;

/**
 * Prices a cart. Refuses whatever the store doesn't sell in this way, or no longer sells, so that nobody gets something
 * other than what they saw.
 */
export function priceCart(shop: PricingShop, request: PlainRecord, occasion: Occasion): PricedCart {
  const wishes = readWishes(request);
  const isWholesale = wishes.some(({ catalogMode }) => catalogMode === "wholesale");
  const wholesale = normalizeCatalogWholesaleSettings(shop.settings);
  if (isWholesale && !wholesale.enabled) throw refuseOrder("cart", "Esta tienda ya no vende al por mayor en línea.");
  const goods = wishes.map(createGoodsFinder(shop, { isWholesale, isByStaff: occasion.isByStaff === true }));
  const now = new Date(shop.now);
  const priced = goods.map((found) => ({ ...found, line: describeLine(shop, found, { ...occasion, now }) }));
  if (!occasion.isQuote) checkUnits(priced);
  const lines = priced.map(({ line }) => line);
  const hasCampaigns = !isWholesale && !shop.isRestaurant;
  const campaigns = hasCampaigns ? shop.settings.promotionCampaigns : [];
  const today = getColombianNoon(now);
  const promoted = applyPromotion(lines, { campaigns, request, paymentMethod: occasion.paymentMethod, now: today });
  return {
    ...promoted,
    mayPayOnline: !isWholesale || isWholesaleOnlinePaymentAllowed(wishes, wholesale),
    hasMadeToOrder: !shop.isRestaurant && lines.some(({ madeToOrder }) => madeToOrder === true),
  };
}

interface Wish {
  productId: string;
  variantId: string;
  addonIds: string[];
  quantity: number;
  catalogMode: string;
}

function readWishes(request: PlainRecord): Wish[] {
  const items = readRecords(request, "items");
  if (items.length === 0) throw refuseOrder("cart", "Agrega productos antes de crear el pedido.");
  if (items.length > MOST_LINES) throw refuseOrder("cart", "El pedido tiene demasiados productos distintos.");
  return items.map((item) => {
    const quantity = Number(item.quantity);
    if (!Number.isSafeInteger(quantity) || quantity < 1) {
      throw refuseOrder("cart", "Revisa las cantidades del pedido.");
    }
    const addonIds = [...new Set(asArray(item.addonIds).map((id) => toText(id).trim()))].filter(Boolean);
    return {
      productId: readText(item, "productId"),
      variantId: readText(item, "variantId"),
      addonIds,
      quantity,
      catalogMode: readText(item, "catalogMode"),
    };
  });
}

interface Goods extends Wish {
  /** The product in the store's inventory. If it is made of components, its stock comes from theirs. */
  product: InventoryProduct;
  /** The product with the prices and limits that buyers read. */
  published: SnapshotProduct;
  inventory: readonly InventoryProduct[];
}

function createGoodsFinder(
  { listProducts, place, store, settings, isRestaurant }: PricingShop,
  { isWholesale, isByStaff }: { isWholesale: boolean; isByStaff: boolean },
) {
  const source = readCatalogSource({ store, uid: place.ownerUid, inventoryItems: listProducts() });
  const products = new Map(source.items.map((product) => [product.id, product]));
  const prepare = createProductPreparer(source);
  const findCategory = createCategoryFinder(source.categories);
  const wholesale = normalizeCatalogWholesaleSettings(settings);
  return (wish: Wish): Goods => {
    const stored = products.get(wish.productId);
    if (!stored || !(isByStaff || isPublicProduct(stored))) {
      throw refuseOrder(
        "cart",
        `${stored?.name || "Un producto del pedido"} ya no está disponible.`,
        describeGone(wish),
      );
    }
    const product = prepare(stored);
    // Waiters agree with their guests on all extras of weighed dishes. Buyers are only offered the free ones.
    const offered = isByStaff ? { ...product, weightPricingEnabled: false } : product;
    const retail = mapSnapshotProduct(offered, { findCategory });
    const [published] = isWholesale ? buildWholesaleCatalogItems([retail as InventoryProduct], wholesale) : [retail];
    if (!published) throw refuseOrder("cart", `${stored.name} no se vende al por mayor.`, describeGone(wish));
    const goods = { ...wish, product, published: published as SnapshotProduct, inventory: source.items };
    checkChoice(goods, { isRestaurant, isByStaff });
    return goods;
  };
}

const describeGone = ({ productId }: Wish) => ({ productId, variantId: "", unitsLeft: 0 });

/**
 * Checks the chosen variant and extras. Waiters write down what their guests want, even if that is more than the menu
 * offers at once.
 */
function checkChoice(
  { product, published, variantId, addonIds }: Goods,
  { isRestaurant, isByStaff }: { isRestaurant: boolean; isByStaff: boolean },
): void {
  const { name } = published;
  const hasVariants = getSelectableVariants(published).length > 0;
  if (hasVariants ? !findProductVariant(published, variantId) : variantId !== "") {
    const text = `Elige de nuevo la ${isRestaurant ? "presentación" : "variable"} de ${name}.`;
    // The published catalog may still offer a removed variant beside the others.
    const isRemoved = hasVariants && variantId !== "";
    throw refuseOrder("cart", text, isRemoved ? { productId: published.id, variantId, unitsLeft: 0 } : undefined);
  }
  const isKnown = getSelectedAddons(published, addonIds).length === addonIds.length;
  const { valid, excess } = evaluateModifierSelection(published as InventoryProduct, addonIds);
  // Earlier versions published no extras of weighed goods, so buyers of such a catalog can't choose what is compulsory.
  const isOffered = isByStaff || valid || (isWeightPricedProduct(product) && excess === 0);
  if (!isKnown || !isOffered) {
    throw refuseOrder("cart", `Elige de nuevo las adiciones de ${name}.`);
  }
}

interface PricedGoods extends Goods {
  line: CartLine;
}

/**
 * Checks that there are enough units. Several lines may want the same ones. Products that are made to order have enough
 * for every line, as long as there are the ingredients.
 */
function checkUnits(goods: readonly PricedGoods[]): void {
  const wanted = new Map<string, number>();
  for (const [position, found] of goods.entries()) {
    const { product, published, variantId, quantity } = found;
    const place = `${published.id}|${variantId}`;
    const total = (wanted.get(place) ?? 0) + quantity;
    wanted.set(place, total);
    const unitsLeft = countOrderableUnits(published, findProductVariant(published, variantId));
    if (unitsLeft === UNLIMITED_STOCK) {
      const unit = getOrderedUnit(product);
      const most = getMostToOrder(unit);
      if (quantity > most) {
        throw refuseOrder("stock", `De ${published.name} puedes pedir hasta ${describeAmount(most, unit)}.`);
      }
    } else if (total > unitsLeft) throw refuseMore(found, unitsLeft);
    checkIngredients(found, goods.slice(0, position));
  }
}

/** Checks that the ingredients are enough for a line, besides the earlier ones. */
function checkIngredients(found: PricedGoods, earlier: readonly PricedGoods[]): void {
  const { line, product, published, variantId, quantity, inventory: activeInventory } = found;
  if (!line.componentStockEnabled) return;
  const cooked = earlier.filter((other) => other.line.componentStockEnabled);
  const itemsToSell = [...cooked, found].map((other) => other.line);
  if (findStockConflicts({ itemsToSell, activeInventory }).ok) return;
  const same = cooked.filter((other) => other.product.id === product.id && other.variantId === variantId);
  const itemsInCart = same.map((other) => other.line);
  const unitsMore = getMaxAddableQuantity({ product, item: line, itemsInCart, activeInventory });
  if (quantity > unitsMore) throw refuseMore(found, sum(same.map((other) => other.quantity)) + unitsMore);
  // There would be enough without the other dishes. Which of them to leave out is up to the guest.
  throw refuseOrder("stock", `Ya no alcanza para ${published.name}. Quítalo o pide menos.`);
}

function refuseMore({ product, published, variantId }: Goods, unitsLeft: number): ServiceError {
  const left = `${unitsLeft === 1 ? "solo queda" : "solo quedan"} ${describeAmount(unitsLeft, getOrderedUnit(product))}`;
  const message = unitsLeft === 0 ? `${published.name} está agotado.` : `De ${published.name} ${left}.`;
  return refuseOrder("stock", message, { productId: published.id, variantId, unitsLeft });
}

/** Returns the unit in which a product is counted that is sold by weight. */
const getOrderedUnit = (product: InventoryProduct) =>
  isWeightPricedProduct(product) ? getWeightUnit(product.weightPricingUnit).id : undefined;

/** A line with the category by which campaigns know its goods, if that isn't the published one. */
type CampaignLine = CartLine & Pick<SnapshotProduct, "campaignCategoryId">;

/** What the store itself pays for a free extra would count for each gram. */
const FREE_ADDON = { price: 0, cost: 0, capital: 0, profit: 0 };

function describeLine(shop: PricingShop, goods: Goods, occasion: Occasion & { now: Date }): CampaignLine {
  const { product, published, variantId, addonIds, quantity, inventory } = goods;
  const publishedVariant = findProductVariant(published, variantId);
  const variant = findProductVariant(product, variantId) ?? undefined;
  const orderedUnit = getOrderedUnit(product);
  const isFree = orderedUnit !== undefined && !occasion.isByStaff;
  const addons = getSelectedAddons(product, addonIds).map((addon) => ({
    ...addon,
    price: getAddonPrice(addon),
    ...(isFree && FREE_ADDON),
  }));
  // Buyers order whole kilograms, since nothing is weighed until the store packs it.
  const byThePiece = { ...product, weightPricingEnabled: false };
  const soldWithoutStock = canSellWithoutStock(product);
  const stored = inventory.find(({ id }) => id === product.id);
  const available = getLineAvailableStock(stored, { variantId, barcodeCode: "" }, inventory);
  const choice = { product: byThePiece, variant, addons, code: "", isUncoded: true, weight: 0 };
  return {
    ...buildCartLine(choice, { available, soldWithoutStock, restaurantMode: shop.isRestaurant }),
    productId: product.id,
    quantity,
    orderedUnit,
    source: "",
    cartKey: buildCartLineKey({ id: product.id, variantId, addonIds: addons.map(getAddonKey) }),
    price: getLineUnitPrice(published, getSelectedAddons(published, addonIds), publishedVariant, occasion),
    categoryId: published.categoryId ?? "",
    categoryName: published.categoryName ?? "",
    campaignCategoryId: published.campaignCategoryId,
  };
}

interface PromotionRequest {
  campaigns: readonly unknown[];
  request: PlainRecord;
  paymentMethod: string | undefined;
  now: Date;
}

/**
 * Applies the best campaign. The one that the buyer's page counted on must still be valid, but a better one may have
 * begun since.
 */
function applyPromotion(items: CartLine[], { campaigns, request, paymentMethod, now }: PromotionRequest) {
  const code = readText(request, "promotionCode");
  const campaignId = readText(request, "promotionCampaignId");
  const promised = campaigns.filter((campaign) => (campaign as PromotionCampaign).id === campaignId);
  const isPromised = Boolean(campaignId || code);
  const holds = { campaigns: campaignId ? promised : campaigns, items, channel: "catalog", code, now } as const;
  if (isPromised && evaluatePromotionCampaigns(holds).status !== "applied") {
    throw refuseOrder("promotion", "Campaña no disponible. Actualiza la página para ver los precios de hoy.");
  }
  const evaluate = (typedCode: string) =>
    evaluatePromotionCampaigns({ campaigns, items, channel: "catalog", code: typedCode, paymentMethod, now });
  const evaluation = chooseLargerDiscount(evaluate(""), code ? evaluate(code) : null);
  const promotion = toPromotionCampaignSnapshot(evaluation);
  const lines = promotion && evaluation.campaign ? discountLines(items, evaluation.campaign) : items;
  const originalSubtotal = sumPrices(items);
  const subtotal = sumPrices(lines);
  return { lines, promotion, originalSubtotal, subtotal, discountAmount: subtractAmount(originalSubtotal, subtotal) };
}

function discountLines(lines: readonly CartLine[], campaign: PromotionCampaign): CartLine[] {
  return lines.map((line) => {
    const price = getCampaignUnitPrice(campaign, readPromotionLine(line));
    if (price === line.price) return line;
    const unitDiscountAmount = subtractAmount(line.price, price);
    return { ...line, price, originalUnitPrice: line.price, unitDiscountAmount, promotionCampaignId: campaign.id };
  });
}
