import { useLayoutEffect, useRef, useState } from "react";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { isReceivedInComponents } from "../stock/intake/addStockForm";
import { askToDuplicate } from "./askToDuplicate";
import { type DuplicationShell, duplicateProduct } from "./duplicateProduct";
import type { InventoryItemActions } from "./list/itemView";

interface ItemActionsInput extends DuplicationShell {
  canEdit: boolean;
  openProduct: (product: InventoryProduct) => void;
  openDetail: (product: InventoryProduct) => void;
  openVisibility: (product: InventoryProduct) => void;
  openAddStock: (product: InventoryProduct) => void;
  openStockLots: (product: InventoryProduct) => void;
  setConfirmDialog: (request: ConfirmRequest) => void;
  queueDelete: (product: InventoryProduct) => unknown;
  onShareProduct: (product: InventoryProduct) => unknown;
}

/**
 * Creates the actions for the products of the list. The functions stay the same, so that no row is drawn again because
 * of them.
 */
export function useItemActions(input: ItemActionsInput): InventoryItemActions & { duplicatingProductId: string } {
  const [duplicatingProductId, setDuplicatingProductId] = useState("");
  const latest = useRef(input);
  useLayoutEffect(() => {
    latest.current = input;
  });
  const [actions] = useState(() => {
    return {
      onOpenProduct: (product: InventoryProduct) => latest.current.openDetail(product),
      onEdit: (product: InventoryProduct) => latest.current.openProduct(product),
      /** A product that is made of components has no lots of its own, so the dialog for new units opens instead. */
      onViewStock(product: InventoryProduct) {
        const { openProduct, openAddStock, openStockLots } = latest.current;
        if (isComponentGroupItem(product)) openProduct(product);
        else if (isMadeOfComponents(product)) openAddStock(product);
        else openStockLots(product);
      },
      /** The units of a group are those of its components, so the group itself opens. */
      onOpenStock(product: InventoryProduct) {
        const { openProduct, openAddStock } = latest.current;
        if (isComponentGroupItem(product)) openProduct(product);
        else openAddStock(product);
      },
      onChangeVisibility: (product: InventoryProduct) => latest.current.openVisibility(product),
      onShare: (product: InventoryProduct) => latest.current.onShareProduct(product),
      onDuplicate(product: InventoryProduct) {
        const duplicate = async () => {
          setDuplicatingProductId(product.id);
          await duplicateProduct(product, latest.current);
          setDuplicatingProductId("");
        };
        latest.current.setConfirmDialog(askToDuplicate(product, latest.current.texts, duplicate));
      },
      onRequestDelete(product: InventoryProduct) {
        const { texts, setConfirmDialog, queueDelete } = latest.current;
        const question = isComponentGroupItem(product) ? texts.deleteGroup : texts.deleteProduct;
        setConfirmDialog({ ...question, action: () => queueDelete(product) });
      },
    };
  });
  return { ...actions, duplicatingProductId };
}

/** Returns whether the whole product is made of components. A single variant can have units of its own. */
function isMadeOfComponents(product: InventoryProduct): boolean {
  const variants = getSelectableVariants(product);
  return [undefined, ...variants].every((variant) => isReceivedInComponents(product, variant));
}
