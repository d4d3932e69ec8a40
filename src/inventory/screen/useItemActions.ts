import { useLayoutEffect, useRef, useState } from "react";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { isComponentGroupItem } from "../model/itemKinds";
import type { InventoryProduct } from "../model/productRecord";
import type { InventoryTexts } from "./inventoryTexts";
import type { InventoryItemActions } from "./list/itemView";

interface ItemActionsInput {
  texts: InventoryTexts;
  canEdit: boolean;
  openProduct: (product: InventoryProduct) => void;
  setConfirmDialog: (request: ConfirmRequest) => void;
  queueDelete: (product: InventoryProduct) => unknown;
}

/** What can be done with each thing of the list. The functions stay the same, so that no row is drawn for them alone. */
export function useItemActions(input: ItemActionsInput): InventoryItemActions {
  const latest = useRef(input);
  useLayoutEffect(() => {
    latest.current = input;
  });
  const [actions] = useState(() => {
    return {
      onEdit: (product: InventoryProduct) => latest.current.openProduct(product),
      onRequestDelete(product: InventoryProduct) {
        const { texts, setConfirmDialog, queueDelete } = latest.current;
        const question = isComponentGroupItem(product) ? texts.deleteGroup : texts.deleteProduct;
        setConfirmDialog({ ...question, action: () => queueDelete(product) });
      },
    };
  });
  return { ...actions, onOpenProduct: input.canEdit ? actions.onEdit : undefined };
}
