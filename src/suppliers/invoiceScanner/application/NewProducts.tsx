import { Tag } from "lucide-react";
import { useStore } from "zustand";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import type { ScannerPartProps } from "../useInvoiceScanner";

/** Offers to set the prices of products that the invoice brought for the first time. Until then they earn nothing. */
export function NewProducts({ scanner, shell }: ScannerPartProps) {
  const products = useStore(scanner.store, ({ result }) => result?.newProducts);
  const { inventory, onPriceProducts } = shell;
  if (!products?.length) return null;
  // The cloud has created the products, but this device may not have received them yet.
  const areHere = products.every(({ productId }) => inventory.some(({ id }) => id === productId));
  const names = products.map(({ name }) => name).join(", ");
  return (
    <section className="flex w-full max-w-md flex-col gap-3 rounded-card border border-line p-4 text-left">
      <div className="flex max-h-40 flex-col gap-1 overflow-y-auto">
        <h3 className="wrap-anywhere font-semibold">{names}</h3>
        <p className="text-muted">
          {products.length === 1
            ? "Es nuevo en tu inventario y por ahora se vende a lo que costó."
            : "Son nuevos en tu inventario y por ahora se venden a lo que costaron."}
        </p>
      </div>
      {onPriceProducts && (
        <QuorviPrimaryButton
          icon={Tag}
          loading={!areHere}
          onClick={() => onPriceProducts(products.map(({ productId }) => productId))}
        >
          Ponle precio de venta
        </QuorviPrimaryButton>
      )}
    </section>
  );
}
