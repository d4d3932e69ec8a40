import { useMemo } from "react";
import { listUnmeasuredProducts } from "../../goods/model/productPackage";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";

interface UnmeasuredNoteProps {
  products: readonly InventoryProduct[];
  /** Leads to them. Missing for whoever may not change them. */
  onOpen?: () => void;
}

/** Buyers see no parcel: only the store can know that theirs weighs more than what is paid. Nothing where all have measures. */
export function UnmeasuredNote({ products, onOpen }: UnmeasuredNoteProps) {
  const count = useMemo(() => listUnmeasuredProducts(products).length, [products]);
  if (count === 0) return null;
  const said =
    count === 1
      ? "1 producto del catálogo no tiene medidas."
      : `${count.toLocaleString("es-CO")} productos del catálogo no tienen medidas.`;
  return (
    <div role="status" className="flex flex-wrap items-center justify-between gap-3 rounded-control bg-warn-ground p-3">
      <p className="min-w-0 flex-[1_1_16rem] text-small text-warn">
        <b className="font-semibold">{said}</b> Sin ellas, el envío se cotiza como si todo pesara 1 kg, y la diferencia
        la paga tu tienda.
      </p>
      {onOpen && (
        <QuorviSecondaryButton onClick={onOpen} className="max-sm:w-full">
          Poner medidas
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
