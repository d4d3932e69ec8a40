import { useEffect, useEffectEvent } from "react";
import type { InventoryProduct } from "../model/productRecord";

/** What other screens ask this one to open. Whoever answers a request takes it away. */
export interface InventoryRequests {
  initialEditProductId: string;
  onInitialEditConsumed: () => void;
  /** "__new__" for a product without a code. */
  initialCreateBarcode: string;
  onInitialCreateConsumed: () => void;
}

interface ScreenRequestsInput extends InventoryRequests {
  inventory: readonly InventoryProduct[];
  isInitialInventoryLoaded: boolean;
  canEdit: boolean;
  openProduct: (product: InventoryProduct) => void;
  startProductCreation: (code: string) => void;
  tellProductIsGone: () => void;
}

/** They wait until the store's products are known. */
export function useScreenRequests(input: ScreenRequestsInput): void {
  const { isInitialInventoryLoaded, initialEditProductId, initialCreateBarcode, canEdit } = input;
  const answerEdit = useEffectEvent(() => {
    const product = input.inventory.find(({ id }) => id === initialEditProductId.trim());
    if (product) input.openProduct(product);
    else input.tellProductIsGone();
    input.onInitialEditConsumed();
  });
  const answerCreate = useEffectEvent(() => {
    input.startProductCreation(initialCreateBarcode);
    input.onInitialCreateConsumed();
  });
  useEffect(() => {
    if (isInitialInventoryLoaded && initialEditProductId) answerEdit();
  }, [isInitialInventoryLoaded, initialEditProductId]);
  useEffect(() => {
    if (isInitialInventoryLoaded && initialCreateBarcode && canEdit) answerCreate();
  }, [isInitialInventoryLoaded, initialCreateBarcode, canEdit]);
}
