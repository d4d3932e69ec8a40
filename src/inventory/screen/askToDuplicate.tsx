/*
 * Builds the question for the confirm dialog, with the name that the copy would get. Nothing is
 * copied here: the caller's action is passed on without being run.
 */
import { getCopyName } from "../../goods/model/productCopy";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { InventoryTexts } from "./inventoryTexts";

/** Asks before a product is copied, and says what the copy will lack. */
export function askToDuplicate(
  product: InventoryProduct,
  { duplicate: { title, unnamed, noteBegin, noteEnd } }: InventoryTexts,
  action: () => Promise<void>,
): ConfirmRequest {
  // An empty name also falls back to the unnamed text, which therefore has to fit inside the
  // sentence.
  return {
    title,
    msg: (
      <>
        <p className="text-ink">Confirma si deseas duplicar {product.name || unnamed}.</p>
        <p className="mt-2">
          {noteBegin} <strong>{getCopyName(product)}</strong>. {noteEnd}
        </p>
      </>
    ),
    confirmText: "Continuar",
    loadingText: "Duplicando...",
    danger: false,
    keepOpenWhileRunning: true,
    action,
  };
}
