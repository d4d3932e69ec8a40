import { buildProductVisibilityPatch, type VisibilityChannel } from "../../goods/model/productChannelVisibility";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import { buildFieldEdit, type ProductChange } from "../sync/productChange";
import type { InventoryTexts } from "./inventoryTexts";

/** A restaurant's dish can also be sold out. It is still shown then, but nobody can order it. */
type VisibilityChange = { restaurantSoldOut: boolean } | { hiddenChannels: readonly VisibilityChannel[] };

export interface VisibilityShell {
  texts: InventoryTexts;
  queueInventoryProductSync: (change: ProductChange) => Promise<{ queued: boolean }>;
  showNotification: ShowNotification;
}

/** Returns false if the product stays as it was. The person is told in either case. */
export async function saveProductVisibility(
  product: InventoryProduct,
  change: VisibilityChange,
  { texts, queueInventoryProductSync, showNotification }: VisibilityShell,
): Promise<boolean> {
  // Other tills only request records with a newer time. Without it, they would go on selling a dish that is sold out.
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
