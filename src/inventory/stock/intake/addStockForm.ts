import type { InventoryProduct, ProductVariant } from "../../../goods/model/productRecord";
import { findVariantByKey, getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import type { IntakeCodes } from "../../scanning/intakeCodes";

/** The form for units that come in, with its fields as somebody types them. */
export interface AddStockForm extends IntakeCodes {
  quantity: string;
  /** The variant that the units belong to. Empty for a product without variants. */
  variantId: string;
  /** True when the units get no code, though other units of the product have one. */
  forceUncoded: boolean;
  /** True when the units get a code, though other units of the product have none. */
  acceptsUncodedStock: boolean;
  /** Whether the new units cost and sell the same as the others. Empty until the person has answered. */
  priceMode: "" | "keep" | "change";
  nextCost: string;
  nextPrice: string;
}

export function openAddStockForm(product: InventoryProduct): AddStockForm {
  const [variant] = getSelectableVariants(product);
  return {
    quantity: "1",
    variantId: variant ? getVariantKey(variant) : "",
    code: "",
    codes: [],
    forceUncoded: false,
    acceptsUncodedStock: false,
    priceMode: "",
    nextCost: "",
    nextPrice: "",
  };
}

export function findChosenVariant(product: InventoryProduct, variantId: string): ProductVariant | undefined {
  return findVariantByKey(product, variantId);
}

/** Returns whether units come in as the components that they are made of. */
export function isReceivedInComponents(product: InventoryProduct, variant: ProductVariant | undefined): boolean {
  return Boolean(product.componentStockEnabled) && variant?.componentStockEnabled !== false;
}
