/*
 * Shows the codes of one product that can be sold, in a modal that is open for as long as the
 * caller passes a product. The rows come from listProductCodesWithStock, worked out from that
 * product and the shell's active inventory, so they follow changes of the inventory while the
 * modal is open. Closing is left to the caller, who holds the product.
 */
import type { InventoryProduct } from "../../goods/model/productRecord";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosShell } from "../state/PosSaleProvider";
import { listProductCodesWithStock } from "./productCodes";

interface ProductCodesDialogProps {
  /**
   * Null keeps the modal closed; a product both opens it and fills it.
   */
  product: InventoryProduct | null;
  onClose: () => void;
}

/** Lists the codes of a product, each with its number of units. */
export function ProductCodesDialog({ product, onClose }: ProductCodesDialogProps) {
  return (
    <QuorviModal
      isOpen={product !== null}
      onClose={onClose}
      title="Códigos y cantidades"
      maxWidth="sm:max-w-sm"
      backLayerId="pos:product-codes"
      backLayerLabel="Codigos y cantidades"
      backLayerPriority={910}
    >
      {product && <ProductCodes product={product} />}
    </QuorviModal>
  );
}

/**
 * Mounted only while there is a product, so it needs no check for null.
 */
function ProductCodes({ product }: { product: InventoryProduct }) {
  const inventory = usePosShell(({ data }) => data.activeInventory);
  // Codes without units are already left out, so an empty list can also mean that the product has
  // codes but nothing to sell.
  const rows = listProductCodesWithStock(product, inventory);
  return (
    <>
      <p className="font-medium text-input">{product.name}</p>
      <ul className="mt-2 divide-y divide-line">
        {rows.map(({ code, quantity, scope, variantName }) => (
          <li key={`${scope}:${variantName}:${code}`} className="flex min-h-11 items-center gap-3 py-2">
            <span className="min-w-0 flex-1">
              <span className="block font-medium font-mono">{code}</span>
              <span className="block text-muted text-small">{variantName || scope}</span>
            </span>
            <span className="rounded-full bg-surface-2 px-3 py-1 font-semibold tabular-nums">{quantity}</span>
          </li>
        ))}
      </ul>
      {!rows.length && <EmptyPlace text="Este producto no tiene códigos activos con stock." />}
    </>
  );
}
