import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { roundStock, UNLIMITED_STOCK } from "../../../goods/stock/availableStock";

interface OfferedProduct {
  stock?: number;
  restaurantSoldOut?: boolean;
  madeToOrder?: boolean;
  allowSaleWithoutStock?: boolean;
}

/**
 * Returns how many whole units buyers can order. It is 0 for a product that the store has marked as sold out, whatever
 * its stock.
 */
export function countOrderableUnits(product: OfferedProduct, variant?: { stock?: number } | null): number {
  if (product.restaurantSoldOut === true) return 0;
  if (canSellWithoutStock(product)) return UNLIMITED_STOCK;
  return Math.max(0, Math.floor(roundStock(Number(variant?.stock ?? product.stock) || 0)));
}

export function isCatalogItemSoldOut(product: OfferedProduct): boolean {
  return countOrderableUnits(product) === 0;
}

export const getSoldOutText = (restaurantMode = false) => (restaurantMode ? "No disponible" : "Agotado");
