import { useMemo } from "react";
import { listUnmeasuredProducts } from "../../goods/model/productPackage";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { WarningNote } from "../../ui/feedback/WarningNote";

interface UnmeasuredNoteProps {
  products: readonly InventoryProduct[];
  /** Opens the products. Missing for people who may not change them. */
  onOpen?: () => void;
}

/**
 * Warns about products without measures, and shows nothing when all have them. Buyers don't see the parcel, so only the
 * store can notice that it weighs more than was paid for.
 */
export function UnmeasuredNote({ products, onOpen }: UnmeasuredNoteProps) {
  const count = useMemo(() => listUnmeasuredProducts(products).length, [products]);
  if (count === 0) return null;
  const said =
    count === 1
      ? "1 producto del catálogo no tiene medidas."
      : `${count.toLocaleString("es-CO")} productos del catálogo no tienen medidas.`;
  return (
    <WarningNote said={said} openLabel="Poner medidas" onOpen={onOpen}>
      Sin ellas, el envío se cotiza como si todo pesara 1 kg, y la diferencia la paga tu tienda.
    </WarningNote>
  );
}
