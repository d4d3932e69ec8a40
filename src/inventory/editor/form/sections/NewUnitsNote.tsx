import type { InventoryProduct } from "../../../../goods/model/productRecord";
import type { ProductForm } from "../../productForm";

interface NewUnitsNoteProps {
  form: ProductForm;
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
}

/**
 * Explains that new units with another price wait for their turn. Until then, the saved product seems to have kept the
 * old price.
 */
export function NewUnitsNote({ form, opened }: NewUnitsNoteProps) {
  const hasOwnUnits = form.variants.length === 0 && !form.componentStockEnabled;
  const unitsBefore = Number(opened?.stock);
  const isPriceChanged = Number(form.price) !== Number(opened?.price) || Number(form.cost) !== Number(opened?.cost);
  if (!hasOwnUnits || !(unitsBefore > 0 && Number(form.stock) > unitsBefore) || !isPriceChanged) return null;
  return (
    <p role="status" className="col-span-2 -mt-2 text-small text-warn">
      Este costo y este precio valen para las unidades nuevas. Las que ya tenías se venden primero, con los de antes.
    </p>
  );
}
