import { canSellWithoutStock } from "../../../../core/rules/productCodes";
import { evaluateModifierSelection, type ModifierSelectionCheck } from "../../../modifierSelection";
import { findProductVariant, getLineUnitPrice, getSelectedAddons } from "../../../productPrices";
import type { ProductSelection, StorefrontProduct } from "../../storefrontProps";

/** What a buyer's choice of a product comes to. */
export interface ProductChoice {
  variant: ReturnType<typeof findProductVariant>;
  /** Of one unit, add-ons included. */
  price: number;
  /** What it was before; undefined without an offer. */
  regularPrice: number | undefined;
  modifiers: ModifierSelectionCheck;
  isAvailable: boolean;
  mostUnits: number;
}

const MOST_UNITS = 99;

export function readProductChoice(product: StorefrontProduct, selection: ProductSelection): ProductChoice {
  const variant = findProductVariant(product, selection.variantId);
  const addons = getSelectedAddons(product, selection.addonIds);
  const unitPrice = getLineUnitPrice(product, addons, variant);
  const addonsPrice = unitPrice - getLineUnitPrice(product, [], variant);
  const hasOffer = (product.promotionPresentation?.savings ?? 0) > 0;
  const stock = Number(variant?.stock ?? product.stock) || 0;
  const isUnlimited = canSellWithoutStock(product);
  return {
    variant,
    price: hasOffer ? getOfferPrice(product, unitPrice, addonsPrice) : unitPrice,
    regularPrice: hasOffer ? unitPrice : undefined,
    modifiers: evaluateModifierSelection(product, selection.addonIds),
    isAvailable: isUnlimited || stock > 0,
    mostUnits: isUnlimited ? MOST_UNITS : Math.max(1, Math.floor(stock)),
  };
}

/** As the order will have it: a fixed price is the product's own, and its add-ons cost what they always do. */
function getOfferPrice({ promotionPresentation }: StorefrontProduct, unitPrice: number, addonsPrice: number): number {
  const { type, price = 0, percentage = 0 } = promotionPresentation ?? {};
  if (type === "fixed_price") return Math.min(unitPrice, Math.max(0, Math.round(price)) + addonsPrice);
  return Math.max(0, unitPrice - Math.round((unitPrice * percentage) / 100));
}

/** What the main button says: what is missing, or what it does. */
export function describeAddAction({ missing, excess }: ModifierSelectionCheck, restaurantMode: boolean): string {
  const [one, several] = restaurantMode ? ["adición", "adiciones"] : ["modificador", "modificadores"];
  const count = (amount: number) => `${amount} ${amount === 1 ? one : several}`;
  if (missing > 0) return `Elige ${count(missing)}`;
  if (excess > 0) return `Quita ${count(excess)}`;
  return restaurantMode ? "Agregar al pedido" : "Agregar al carrito";
}
