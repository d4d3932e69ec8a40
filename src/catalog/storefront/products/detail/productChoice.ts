import { evaluateModifierSelection, type ModifierSelectionCheck } from "../../../../goods/menu/modifierSelection";
import {
  findProductVariant,
  getCampaignPrice,
  getLineUnitPrice,
  getSelectedAddons,
} from "../../../../goods/menu/productPrices";
import { getSelectableVariants, getVariantKey } from "../../../../goods/model/selectableVariants";
import { UNLIMITED_STOCK } from "../../../../goods/stock/availableStock";
import type { ProductSelection, StorefrontProduct } from "../../storefrontProps";
import { countOrderableUnits } from "../productState";

/** What a buyer's choice means for the price and the amount of a product. */
export interface ProductChoice {
  variant: ReturnType<typeof findProductVariant>;
  /** The price of one unit, including add-ons. */
  price: number;
  /** The unit of weight that the price is for. Undefined for products that aren't sold by weight. */
  weightUnit: string | undefined;
  /** The price without the offer. Undefined if it isn't higher. */
  regularPrice: number | undefined;
  /** True when buyers get the offer only with its code. */
  requiresCode: boolean;
  modifiers: ModifierSelectionCheck;
  isAvailable: boolean;
  mostUnits: number;
}

/**
 * Returns the most that can be ordered of a product that is sold without stock. For one sold by the gram, it is as many
 * kilograms.
 */
export const getMostToOrder = (weightUnit?: string): number => (weightUnit === "g" ? 99_000 : 99);

export function readProductChoice(product: StorefrontProduct, selection: ProductSelection): ProductChoice {
  const variant = findProductVariant(product, selection.variantId);
  const addons = getSelectedAddons(product, selection.addonIds);
  const unitPrice = getLineUnitPrice(product, addons, variant);
  const addonsPrice = unitPrice - getLineUnitPrice(product, [], variant);
  const campaign = product.promotionPresentation;
  const offer = campaign && campaign.savings > 0 ? campaign : undefined;
  const price = offer ? getCampaignPrice(offer, unitPrice, addonsPrice, product.weightUnit) : unitPrice;
  const units = countOrderableUnits(product, variant);
  return {
    variant,
    price,
    weightUnit: product.weightUnit,
    // A campaign's fixed price can be higher than the normal price of a small size.
    regularPrice: price < unitPrice ? unitPrice : undefined,
    requiresCode: offer?.requiresCode === true,
    modifiers: evaluateModifierSelection(product, selection.addonIds),
    isAvailable: units > 0,
    mostUnits: units === UNLIMITED_STOCK ? getMostToOrder(product.weightUnit) : Math.max(1, units),
  };
}

/** Returns the selection with which a product opens: an available variant, if there is one. */
export function beginSelection(product: StorefrontProduct | null): ProductSelection {
  const variants = product ? getSelectableVariants(product) : [];
  const first = variants.find(({ stock }) => Number(stock) >= 1) ?? variants[0];
  return { variantId: first ? getVariantKey(first) : "", addonIds: [] };
}

/** Returns the label of the main button. It says what still has to be chosen, or what the button does. */
export function describeAddAction(
  { missing, excess }: ModifierSelectionCheck,
  restaurantMode: boolean,
  severalAddons = "adiciones",
): string {
  const [one, several] = restaurantMode ? ["adición", severalAddons] : ["modificador", "modificadores"];
  const count = (amount: number) => `${amount} ${amount === 1 ? one : several}`;
  if (missing > 0) return `Elige ${count(missing)}`;
  if (excess > 0) return `Quita ${count(excess)}`;
  return restaurantMode ? "Agregar al pedido" : "Agregar al carrito";
}
