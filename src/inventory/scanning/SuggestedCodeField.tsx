import { type ReactNode, useDeferredValue, useMemo, useState } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { CodeSuggestions } from "../../ui/scanner/CodeSuggestions";
import { listCodeSuggestions } from "./codeSuggestions";

interface SuggestedCodeFieldProps {
  label: string;
  name?: string;
  placeholder?: string;
  value: string;
  onType: (code: string) => void;
  inventory: readonly InventoryProduct[];
  /** The id of the product whose code is typed. Undefined for a new one. */
  productId: string | undefined;
  onChoose: (code: string) => void;
  /** The buttons beside the field. */
  children: ReactNode;
}

/** A field for a code. Codes that other products already have are suggested above it. */
export function SuggestedCodeField(props: SuggestedCodeFieldProps) {
  const { value, onType, inventory, productId, onChoose, children, ...field } = props;
  const [hasTyped, setHasTyped] = useState(false);
  // Typed letters appear before the inventory is searched.
  const typed = useDeferredValue(hasTyped ? value : "");
  const suggestions = useMemo(() => listCodeSuggestions(inventory, typed, productId), [inventory, typed, productId]);
  return (
    <div className="group relative flex items-end gap-2">
      <CodeSuggestions
        suggestions={suggestions}
        onChoose={(code) => {
          setHasTyped(false);
          onChoose(code);
        }}
        className="bottom-full z-20 mb-1 hidden shadow-lg group-focus-within:block"
      />
      <QuorviTextField
        {...field}
        className="flex-1"
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="none"
        spellCheck={false}
        value={value}
        onChange={({ target }) => {
          setHasTyped(true);
          onType(target.value);
        }}
        // A barcode reader ends with Enter, which would save a form that is only half filled in.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
      />
      {children}
    </div>
  );
}
