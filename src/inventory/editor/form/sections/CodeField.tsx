import { Plus, ScanBarcode } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { findProductByCode } from "../../../../pos/stock/lineMatching";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import { CodeSuggestions } from "../../../../ui/scanner/CodeSuggestions";
import type { InventoryProduct } from "../../../model/productRecord";
import { listCodeSuggestions } from "../../../scanning/codeSuggestions";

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
  const [hasTyped, setHasTyped] = useState(false);
  // The letter shows before the inventory is searched.
  const typed = useDeferredValue(hasTyped ? value : "");
  const suggestions = useMemo(() => listCodeSuggestions(inventory, typed, productId), [inventory, typed, productId]);
  const open = (code: string) => {
    const codeOwner = findProductByCode(inventory, code, productId);
    if (codeOwner) openCodeOwner(codeOwner);
  };
  return (
    <div className="group relative flex items-end gap-2">
      <CodeSuggestions
        suggestions={suggestions}
        onChoose={open}
        className="bottom-full z-20 mb-1 hidden shadow-lg group-focus-within:block"
      />
      <QuorviTextField
        className="flex-1"
        label="Código producto"
        name="quorvi-product-barcode"
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="none"
        spellCheck={false}
        value={value}
        onChange={({ target }) => {
          setHasTyped(true);
          onType(target.value);
        }}
        // A barcode reader ends with Enter, which would save a product that is half filled in.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
      />
      {value.trim() ? (
        <QuorviSecondaryButton icon={Plus} onClick={add} className="shrink-0">
          Agregar
        </QuorviSecondaryButton>
      ) : (
        <QuorviSecondaryButton icon={ScanBarcode} aria-label="Escanear código" onClick={scan} className="shrink-0" />
      )}
    </div>
  );
}
