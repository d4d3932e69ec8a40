import { canSellWithoutStock, getProductBarcodeEntries } from "../../core/rules/productCodes";
import {
  describePriceUnit,
  formatUnitAmount,
  formatWeightQuantity,
  getWeightUnit,
  isWeightPricedProduct,
} from "../stock/productWeightPricing";
import type { InventoryProduct } from "./productRecord";

/** What a product's card says about its price and stock. */
export interface ProductTexts {
  price: string;
  /** What the price is for, where goods are weighed: " / kg". */
  priceUnit: string;
  stock: string;
  isMadeToOrder: boolean;
  isSoldOut: boolean;
  /** In restaurants, in place of a figure of stock. */
  availability: string;
}

export function describeProduct(product: InventoryProduct, availableStock: number): ProductTexts {
  const isWeighed = isWeightPricedProduct(product);
  const unit = getWeightUnit(product.weightPricingUnit);
  const units = Math.max(0, availableStock);
  const stock = isWeighed ? formatWeightQuantity(units, unit.id) : String(units);
  const isMadeToOrder = canSellWithoutStock(product);
  const isSoldOut = product.restaurantSoldOut === true || (units <= 0 && !isMadeToOrder);
  const inStock = units > 0 ? `${stock} ${isWeighed ? "disponibles" : "porciones"}` : "Disponible";
  return {
    price: formatUnitAmount(product, product.price),
    priceUnit: isWeighed ? describePriceUnit(unit.id) : "",
    stock,
    isMadeToOrder,
    isSoldOut,
    availability: isSoldOut ? "Agotado" : inStock,
  };
}

/** Shops tell like products apart by the code. */
export function describeCodes(product: InventoryProduct): string {
  const { length } = getProductBarcodeEntries(product);
  return length ? `${length} códigos` : (product.barcode ?? "");
}
