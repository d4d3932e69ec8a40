import type { InventoryProduct, ProductVariant } from "../../../goods/model/productRecord";
import { findVariantByKey, getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import type { IntakeCodes } from "../../scanning/intakeCodes";

/** Units that come in, as somebody types them. */
export interface AddStockForm extends IntakeCodes {
  quantity: string;
  /** Empty for a product without variants. */
  variantId: string;
  /** The units get no code, though others of the product have one. */
  forceUncoded: boolean;
  /** They get a code, though others of the product have none. */
  acceptsUncodedStock: boolean;
  /** Empty until the person has said whether the new units cost and sell as the others. */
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

/** Its units come in as the components that they are made of. */
export function isReceivedInComponents(product: InventoryProduct, variant: ProductVariant | undefined): boolean {
  return Boolean(product.componentStockEnabled) && variant?.componentStockEnabled !== false;
}
