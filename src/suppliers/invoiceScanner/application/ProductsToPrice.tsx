import { Tag } from "lucide-react";
import { useStore } from "zustand";
import { formatMoney } from "../../../core/rules/money";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import type { AppliedInvoice } from "../scannerPanel";
import type { ScannerPartProps } from "../useInvoiceScanner";

export const hasProductsToPrice = (result: AppliedInvoice | null): boolean =>
  Boolean(result?.newProducts?.length || result?.dearerProducts?.length);

/** Offers to set the prices of products that earn nothing: new ones, and those that have become dearer. */
export function ProductsToPrice({ scanner, shell }: ScannerPartProps) {
  const result = useStore(scanner.store, (state) => state.result);
  const { inventory, onPriceProducts } = shell;
  if (!hasProductsToPrice(result)) return null;
  const { newProducts = [], dearerProducts = [] } = result ?? {};
  // The cloud has created the products, but this device may not have received them yet.
  const areHere = newProducts.every(({ productId }) => inventory.some(({ id }) => id === productId));
  return (
    <section className="flex w-full max-w-md flex-col gap-3 rounded-card border border-line p-4 text-left">
      <div className="flex max-h-60 flex-col gap-3 overflow-y-auto">
        {dearerProducts.length > 0 && (
          <ul className="flex flex-col gap-1">
            {dearerProducts.map(({ productId, variantId, name, cost, price }) => (
              <li key={`${productId}:${variantId}`} className="wrap-anywhere">
                <strong className="font-semibold">{name}</strong>: costó {formatMoney(cost)}, se vende a{" "}
                {formatMoney(price)}
              </li>
            ))}
          </ul>
        )}
        {newProducts.length > 0 && (
          <div className="flex flex-col gap-1">
            <h3 className="wrap-anywhere font-semibold">{newProducts.map(({ name }) => name).join(", ")}</h3>
            <p className="text-muted">
              {newProducts.length === 1
                ? "Es nuevo en tu inventario y por ahora se vende a lo que costó."
                : "Son nuevos en tu inventario y por ahora se venden a lo que costaron."}
            </p>
          </div>
        )}
      </div>
      {onPriceProducts && (
        <QuorviPrimaryButton
          icon={Tag}
          loading={!areHere}
          onClick={() => onPriceProducts([...dearerProducts, ...newProducts])}
        >
          Ponle precio de venta
        </QuorviPrimaryButton>
      )}
    </section>
  );
}
