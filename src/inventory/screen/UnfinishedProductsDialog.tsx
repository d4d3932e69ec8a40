import { ChevronRight } from "lucide-react";
import { roundMoneyUp } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { nameOrDefault } from "../../core/rules/text";
import { listUnmeasuredProducts } from "../../goods/model/productPackage";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { LongList } from "../../ui/longList/LongList";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface UnfinishedProductsDialogProps {
  products: readonly InventoryProduct[];
  /**
   * The ids of the products that a scanned invoice brought for the first time. Null if the dialog asks for measures.
   */
  newProductIds: readonly string[] | null;
  onOpenProduct: (product: InventoryProduct) => void;
  onClose: () => void;
}

const MEASURES = {
  title: "Productos sin medidas",
  hint: "Abre cada uno y activa «Poner medidas para este producto»: peso, largo, ancho y alto con su empaque.",
  done: "Todos los productos publicados tienen sus medidas.",
};

const PRICES = {
  title: "Ponle precio de venta",
  hint: "Estos productos nuevos se venden a lo que costaron. Abre cada uno y escribe su precio.",
  done: "Todos los productos nuevos tienen su precio de venta.",
};

/**
 * Returns whether a product still has the price that the cloud gave it: its cost, rounded up to an amount that can be
 * paid.
 */
const isSoldAtCost = ({ price, cost }: InventoryProduct) => toAmount(price) <= roundMoneyUp(toAmount(cost));

/**
 * Lists products for which carriers can't give a price because measures are missing, or products that don't earn
 * anything yet. The dialog stays open beneath the form, so that one can be completed after the other.
 */
export default function UnfinishedProductsDialog(props: UnfinishedProductsDialogProps) {
  const { products, newProductIds, onOpenProduct, onClose } = props;
  const texts = newProductIds ? PRICES : MEASURES;
  const unfinished = newProductIds
    ? products.filter((product) => newProductIds.includes(product.id) && isSoldAtCost(product))
    : listUnmeasuredProducts(products);
  return (
    <QuorviModal
      isOpen
      title={texts.title}
      backLayerId="inventory:unfinished-products"
      backLayerLabel={texts.title}
      backLayerPriority={850}
      onClose={onClose}
    >
      {unfinished.length > 0 ? (
        <div className="flex flex-col gap-3">
          <p className="text-muted text-small">{texts.hint}</p>
          <LongList
            items={unfinished}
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
        <EmptyPlace text={texts.done} />
      )}
    </QuorviModal>
  );
}
