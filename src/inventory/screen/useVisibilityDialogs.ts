import { useState } from "react";
import type { InventoryProduct } from "../model/productRecord";

/** What is open of them: the list of hidden products, the dialog of one product, or the one over the other. */
export function useVisibilityDialogs(products: readonly InventoryProduct[]) {
  const [isListOpen, setIsListOpen] = useState(false);
  const [productId, setProductId] = useState("");
  // One that another device deletes meanwhile takes its dialog along.
  const product = productId ? products.find(({ id }) => id === productId) : undefined;
  return {
    isListOpen,
    product,
    isOpen: isListOpen || product !== undefined,
    openList: () => setIsListOpen(true),
    closeList: () => setIsListOpen(false),
    openProduct: ({ id }: InventoryProduct) => setProductId(id),
    closeProduct: () => setProductId(""),
  };
}

export type OpenVisibilityDialogs = ReturnType<typeof useVisibilityDialogs>;
