/*
 * Tells the buyer why no products are listed, with one message for an empty catalog and another
 * for a search or category without matches.
 */
import { SearchX } from "lucide-react";
import { CatalogEmptyState } from "../CatalogEmptyState";

interface NothingShownProps {
  /** True when the catalog has products, but none matches what the buyer wants. */
  hasProducts: boolean;
  restaurantMode: boolean;
}

export function NothingShown({ hasProducts, restaurantMode }: NothingShownProps) {
  // Advice to try other words would be pointless in a catalog without products, so that case comes
  // first.
  if (!hasProducts) return <CatalogEmptyState restaurantMode={restaurantMode} />;
  return (
    <div className="flex flex-col items-center gap-1 px-4 py-12 text-center">
      <SearchX size={40} strokeWidth={1.3} aria-hidden className="mb-2 text-muted" />
      <p className="font-semibold">
        {restaurantMode ? "Ningún plato ni bebida coincide." : "Ningún producto coincide."}
      </p>
      <p className="text-muted">Prueba con otras palabras o mira en otra categoría.</p>
    </div>
  );
}
