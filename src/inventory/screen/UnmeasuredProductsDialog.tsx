/*
 * Shows the products that `listUnmeasuredProducts` picks out of those it is given, and hands the
 * chosen one to the caller. The list isn't stored but follows from `products` on each render, so a
 * product leaves it when the caller passes data in which it no longer counts as unmeasured.
 */
import { ChevronRight } from "lucide-react";
import { nameOrDefault } from "../../core/rules/text";
import { listUnmeasuredProducts } from "../../goods/model/productPackage";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { LongList } from "../../ui/longList/LongList";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface UnmeasuredProductsDialogProps {
  products: readonly InventoryProduct[];
  /**
   * A row calls this alone and not `onClose`, which is what leaves the dialog in place under the
   * form.
   */
  onOpenProduct: (product: InventoryProduct) => void;
  onClose: () => void;
}

/** What carriers can't price by its weight. It stays open beneath the form, so that one follows the other. */
export default function UnmeasuredProductsDialog({ products, onOpenProduct, onClose }: UnmeasuredProductsDialogProps) {
  // Computed before rendering, because its length decides between the instructions with the list
  // and the closing sentence. An empty `products` isn't told apart from a fully measured one.
  const unmeasured = listUnmeasuredProducts(products);
  // Rows are keyed by product id, so ids must be unique.
  return (
    <QuorviModal
      isOpen
      title="Productos sin medidas"
      backLayerId="inventory:unmeasured-products"
      backLayerLabel="Productos sin medidas"
      backLayerPriority={850}
      onClose={onClose}
    >
      {unmeasured.length > 0 ? (
        <div className="flex flex-col gap-3">
          <p className="text-muted text-small">
            Abre cada uno y activa «Poner medidas para este producto»: peso, largo, ancho y alto con su empaque.
          </p>
          <LongList
            items={unmeasured}
            readKey={({ id }) => id}
            className="max-h-[60dvh] rounded-card border border-line"
          >
            {(product) => (
              <button
                type="button"
                onClick={() => onOpenProduct(product)}
                className="flex h-14 w-full items-center gap-2 border-line border-b px-3 text-left hover:bg-surface-2"
              >
                <span className="min-w-0 flex-1 truncate font-medium">{nameOrDefault(product.name, "Producto")}</span>
                <ChevronRight size={18} aria-hidden className="shrink-0 text-muted" />
              </button>
            )}
          </LongList>
        </div>
      ) : (
        <p className="py-8 text-center text-muted">Todos los productos publicados tienen sus medidas.</p>
      )}
    </QuorviModal>
  );
}
