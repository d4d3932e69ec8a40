import { Plus, ScanBarcode } from "lucide-react";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { findProductByCode } from "../../../../goods/stock/findProduct";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { SuggestedCodeField } from "../../../scanning/SuggestedCodeField";

interface CodeFieldProps {
  value: string;
  onType: (code: string) => void;
  inventory: readonly InventoryProduct[];
  /** The product that is edited; undefined for a new one. */
  productId: string | undefined;
  openCodeOwner: (codeOwner: InventoryProduct) => void;
  /** Makes the typed code one of several. */
  add: () => void;
  scan: () => void;
}

/** While somebody types here, the products that have such a code already are in reach. */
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
