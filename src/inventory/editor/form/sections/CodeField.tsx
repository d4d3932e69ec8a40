import { Plus, ScanBarcode } from "lucide-react";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { findProductByCode } from "../../../../goods/stock/findProduct";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { SuggestedCodeField } from "../../../scanning/SuggestedCodeField";

interface CodeFieldProps {
  value: string;
  onType: (code: string) => void;
  inventory: readonly InventoryProduct[];
  /** The id of the edited product. Undefined for a new one. */
  productId: string | undefined;
  openCodeOwner: (codeOwner: InventoryProduct) => void;
  /** Adds the typed code to the list of several codes. */
  add: () => void;
  scan: () => void;
}

/** A field for the product's code. While somebody types, it offers the products that already have such a code. */
export function CodeField({ value, onType, inventory, productId, openCodeOwner, add, scan }: CodeFieldProps) {
  const open = (code: string) => {
    const codeOwner = findProductByCode(inventory, code, productId);
    if (codeOwner) openCodeOwner(codeOwner);
  };
  return (
    <SuggestedCodeField
      label="Código producto"
      name="quorvi-product-barcode"
      value={value}
      onType={onType}
      inventory={inventory}
      productId={productId}
      onChoose={open}
    >
      {value.trim() ? (
        <QuorviSecondaryButton icon={Plus} onClick={add} className="shrink-0">
          Agregar
        </QuorviSecondaryButton>
      ) : (
        <QuorviSecondaryButton icon={ScanBarcode} aria-label="Escanear código" onClick={scan} className="shrink-0" />
      )}
    </SuggestedCodeField>
  );
}
