import { firstText } from "../../core/rules/text";
import type { InventoryProduct, ProductVariant, StockLot } from "../model/productRecord";
import { getVariantKey } from "../model/selectableVariants";
import {
  deriveStockLotRemainders,
  findActiveLot,
  getLotCost,
  getLotPrice,
  getStockLotScope,
  getStockLotScopes,
  isStockedByComponents,
  listStockedVariants,
  type StockLotScope,
} from "./stockLots";

/** Cost and price only where the lot changes them. */
interface LotPricing {
  cost?: number;
  price?: number;
  stockPriceLotActiveId: string;
}

interface SettledStockLots {
  stockLots: StockLot[];
  /** The lot that is being sold, as it is in the list. */
  activeLot?: StockLot;
  pricing: LotPricing;
}

/**
 * Brings the lots of one scope in line with its stock. The lot that is being sold sets cost and price; the next one takes
 * over when all older units are gone.
 *
 *     pending_price_activation → active_price → depleted
 */
export function settleStockLots(lots: readonly StockLot[], scope: StockLotScope): SettledStockLots {
  const remainders = deriveStockLotRemainders(lots, scope);
  const active = findActiveLot(remainders, scope);
  const settle = (lot: StockLot): StockLot => {
    const remaining = remainders.get(lot);
    if (remaining === undefined) return lot;
    if (lot === active) return { ...lot, remaining, status: "active_price" };
    return { ...lot, remaining, status: remaining > 0 ? "pending_price_activation" : "depleted" };
  };
  const stockLots = lots.map(settle);
  return { stockLots, activeLot: active && stockLots[lots.indexOf(active)], pricing: readPricing(active, scope) };
}

function readPricing(activeLot: StockLot | undefined, scope: StockLotScope): LotPricing {
  if (!activeLot) return { stockPriceLotActiveId: "" };
  const cost = getLotCost(activeLot, scope);
  const price = getLotPrice(activeLot, scope);
  const isChanged = cost !== scope.cost || price !== scope.price;
  return { ...(isChanged && { cost, price }), stockPriceLotActiveId: firstText(activeLot.id) };
}

/** A variant with its lot's cost and price. From then on its product's price isn't the variant's any more. */
export function priceVariant(variant: ProductVariant, pricing: LotPricing): ProductVariant {
  return { ...variant, ...pricing, ...(pricing.price !== undefined && { hasDifferentCost: true }) };
}

type StockLotPatch = Pick<InventoryProduct, "stockLots" | "variants" | "cost" | "price" | "stockPriceLotActiveId">;

/** The lots of a product in line with its stock, and the cost and price that follow from them. */
export function reconcileStockLotPricing(product: InventoryProduct): StockLotPatch {
  const stockedVariants = listStockedVariants(product);
  let stockLots = product.stockLots ?? [];
  const settle = (scope: StockLotScope): LotPricing => {
    const settled = settleStockLots(stockLots, scope);
    stockLots = settled.stockLots;
    return settled.pricing;
  };
  if (stockedVariants.length === 0) {
    const scope = getStockLotScope(product);
    const pricing = settle(scope);
    return { cost: scope.cost, price: scope.price, ...pricing, stockLots };
  }
  const pricingByVariant = new Map(getStockLotScopes(product).map((scope) => [scope.variantId, settle(scope)]));
  const variants = product.variants?.map((variant) => {
    const pricing = pricingByVariant.get(getVariantKey(variant));
    return pricing ? priceVariant(variant, pricing) : variant;
  });
  return { variants, stockLots };
}

/** A product with the cost and price that it sells for now. Its lots stay as they are stored. */
export function applyStockLotPricing(product: InventoryProduct): InventoryProduct {
  const { stockLots } = product;
  if (!stockLots?.length || isStockedByComponents(product)) return product;
  return { ...product, ...reconcileStockLotPricing(product), stockLots };
}
