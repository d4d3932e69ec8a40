/*
 * Lists products that still lack something and passes the chosen one to `onOpenProduct`.
 * `goodsToPrice` selects one of two modes: null asks for measures, an array asks for sale prices.
 * The list is worked out from `products` on each render, so a product drops out once updated
 * products arrive in which it is complete. When none is left, a closing text replaces the list.
 */
import { ChevronRight } from "lucide-react";
import { formatMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { nameOrDefault } from "../../core/rules/text";
import { type GoodsToPrice, isStillToPrice } from "../../goods/model/goodsToPrice";
import { listUnmeasuredProducts } from "../../goods/model/productPackage";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { LongList } from "../../ui/longList/LongList";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface UnfinishedProductsDialogProps {
  products: readonly InventoryProduct[];
  /** Goods of a scanned invoice that earn nothing. Null if the dialog asks for measures. */
  goodsToPrice: readonly GoodsToPrice[] | null;
  onOpenProduct: (product: InventoryProduct) => void;
  onClose: () => void;
}

/**
 * `hint` stands above the list, and `done` replaces both once the list is empty. `PRICES` needs
 * the same keys, because the dialog reads either set through one variable.
 */
const MEASURES = {
  title: "Productos sin medidas",
  hint: "Abre cada uno y activa «Poner medidas para este producto»: peso, largo, ancho y alto con su empaque.",
  done: "Todos los productos publicados tienen sus medidas.",
};

const PRICES = {
  title: "Ponle precio de venta",
  hint: "Estos productos se venden a lo que costaron, o por menos. Abre cada uno y escribe su precio.",
  done: "Todos se venden por más de lo que costaron.",
};

/** The editor may still show what older units have cost. */
const readDearestCost = ({ id, cost }: InventoryProduct, goodsToPrice: readonly GoodsToPrice[]) =>
  Math.max(...goodsToPrice.filter(({ productId }) => productId === id).map((goods) => goods.cost ?? toAmount(cost)));

/**
 * Lists products for which carriers can't give a price because measures are missing, or products that don't earn
 * anything yet. The dialog stays open beneath the form, so that one can be completed after the other.
 */
export default function UnfinishedProductsDialog(props: UnfinishedProductsDialogProps) {
  const { products, goodsToPrice, onOpenProduct, onClose } = props;
  // An empty array is truthy, so it still selects the price mode and shows its `done` text. Null
  // is what switches to measures.
  const texts = goodsToPrice ? PRICES : MEASURES;
  // A product can be named by several goods. `some` keeps it once, as soon as one of them is still
  // to price, so the row keys stay unique. It also guarantees at least one match for
  // `readDearestCost`, where `Math.max` without arguments would give -Infinity.
  const unfinished = goodsToPrice
    ? products.filter((product) =>
        goodsToPrice.some((goods) => goods.productId === product.id && isStillToPrice(product, goods)),
      )
    : listUnmeasuredProducts(products);
  // In price mode each row shows the highest cost among the product's goods: with 900 and 1200 it
  // reads 1200. Goods without a cost of their own count with the cost of the product.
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
                {goodsToPrice && (
                  <span className="shrink-0 text-muted text-small tabular-nums">
                    costó {formatMoney(readDearestCost(product, goodsToPrice))}
                  </span>
                )}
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
