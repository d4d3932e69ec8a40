import { useState } from "react";
import { getProductBarcodeEntries } from "../../../core/rules/productCodes";
import { createSearchMatcher } from "../../../core/rules/search";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { CartPrompt } from "../../cart/cartOutcome";
import { useCartActions } from "../../cart/useCartActions";
import { findVariant } from "./configuratorRules";

const MOST_SHOWN = 80;

/** Units are counted by the code that stands on them, so somebody has to say which one is in their hand. */
export function CodeChoiceDialog({ prompt }: { prompt: Extract<CartPrompt, { kind: "code-choice" }> }) {
  const { addProduct, closePrompt } = useCartActions();
  const [search, setSearch] = useState("");
  const { product, selection, variantId } = prompt;
  const variant = findVariant(product, variantId);
  const matches = createSearchMatcher(search);
  const entries = getProductBarcodeEntries(variant ?? product)
    .filter(({ code, quantity }) => quantity > 0 && matches([code, variant?.name]))
    .slice(0, MOST_SHOWN);
  const choose = (barcodeCode: string) => {
    closePrompt();
    addProduct(product, { ...selection, barcodeCode });
  };
  return (
    <QuorviModal
      isOpen
      onClose={closePrompt}
      title="Seleccionar código"
      maxWidth="sm:max-w-sm"
      backLayerId="pos:code-choice"
      backLayerLabel="Seleccionar codigo"
      backLayerPriority={950}
    >
      <QuorviTextField
        label="Seleccione el código del producto:"
        placeholder="Buscar código..."
        value={search}
        onChange={({ target }) => setSearch(target.value)}
        autoFocus
      />
      <ul className="mt-3 divide-y divide-line">
        {entries.map(({ code, quantity }) => (
          <li key={code}>
            <button
              type="button"
              onClick={() => choose(code)}
              className="flex min-h-11 w-full items-center gap-3 py-2 text-left hover:bg-surface-2"
            >
              <span className="min-w-0 flex-1">
                <span className="block font-medium tabular-nums">{code}</span>
                <span className="block text-muted text-small">{variant?.name ?? "Producto"}</span>
              </span>
              <span className="rounded-full bg-surface-2 px-3 py-1 font-semibold tabular-nums">{quantity}</span>
            </button>
          </li>
        ))}
      </ul>
      {!entries.length && <p className="py-6 text-center text-muted">No hay códigos disponibles con stock.</p>}
    </QuorviModal>
  );
}
