import { canSellWithoutStock } from "../../../../core/rules/productCodes";
import { getSelectableVariants, getVariantKey } from "../../../../pos/stock/lineMatching";
import { evaluateModifierSelection, type ModifierSelectionCheck } from "../../../modifierSelection";
import { findProductVariant, getCampaignPrice, getLineUnitPrice, getSelectedAddons } from "../../../productPrices";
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
  const campaign = product.promotionPresentation;
  const offer = campaign && campaign.savings > 0 ? campaign : undefined;
  const stock = Number(variant?.stock ?? product.stock) || 0;
  const isUnlimited = canSellWithoutStock(product);
  return {
    variant,
    price: offer ? getCampaignPrice(offer, unitPrice, addonsPrice) : unitPrice,
    regularPrice: offer ? unitPrice : undefined,
    modifiers: evaluateModifierSelection(product, selection.addonIds),
    isAvailable: isUnlimited || stock > 0,
    mostUnits: isUnlimited ? MOST_UNITS : Math.max(1, Math.floor(stock)),
  };
}

/** With what a product opens: a variant that buyers can have, where there is one. */
export function beginSelection(product: StorefrontProduct | null): ProductSelection {
  const variants = product ? getSelectableVariants(product) : [];
  const first = variants.find(({ stock }) => Number(stock) > 0) ?? variants[0];
  return { variantId: first ? getVariantKey(first) : "", addonIds: [] };
}

/** What the main button says: what is missing, or what it does. */
export function describeAddAction({ missing, excess }: ModifierSelectionCheck, restaurantMode: boolean): string {
  const [one, several] = restaurantMode ? ["adición", "adiciones"] : ["modificador", "modificadores"];
  const count = (amount: number) => `${amount} ${amount === 1 ? one : several}`;
  if (missing > 0) return `Elige ${count(missing)}`;
  if (excess > 0) return `Quita ${count(excess)}`;
  return restaurantMode ? "Agregar al pedido" : "Agregar al carrito";
}
