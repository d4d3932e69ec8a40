import { buildProductVisibilityPatch, type VisibilityChannel } from "../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import { buildFieldEdit, type ProductChange } from "../sync/productChange";
import type { InventoryTexts } from "./inventoryTexts";

/** A restaurant's dish can also have run out: it is shown all the same, and nobody can order it. */
type VisibilityChange = { restaurantSoldOut: boolean } | { hiddenChannels: readonly VisibilityChannel[] };

export interface VisibilityShell {
  texts: InventoryTexts;
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean }>;
  showNotification: ShowNotification;
}

/** False when the product stays as it was. The person hears of it either way. */
export async function saveProductVisibility(
  product: InventoryProduct,
  change: VisibilityChange,
  { texts, queueInventoryProductSync, showNotification }: VisibilityShell,
): Promise<boolean> {
  // Other tills only ask for what has a newer time: without it they would go on selling a dish that has run out.
  const patch =
    "hiddenChannels" in change
      ? buildProductVisibilityPatch(change)
      : { ...change, updatedAt: new Date().toISOString() };
  try {
    const { queued } = await queueInventoryProductSync(buildFieldEdit(product, patch));
    if (!queued) throw new Error("inventory-product-not-queued");
  } catch (error) {
    console.error("A product's visibility could not be saved:", error);
    showNotification(texts.visibility.failed, "error");
    return false;
  }
  showNotification(describeChange(change, texts));
  return true;
}

function describeChange(change: VisibilityChange, { visibility }: InventoryTexts): string {
  if ("hiddenChannels" in change) return change.hiddenChannels.length > 0 ? visibility.changed : visibility.shownAgain;
  return change.restaurantSoldOut
    ? "El elemento se mostrará como agotado."
    : "El elemento vuelve a estar disponible por encargo.";
}
