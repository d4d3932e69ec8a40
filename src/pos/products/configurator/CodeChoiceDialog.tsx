/*
 * Lets the cashier pick which of a product's codes is being sold. The codes and their units come
 * from the product and the sellable inventory, are narrowed to the variant in question and to the
 * search, and the picked one is merged into the selection that addProduct receives. Closing the
 * dialog leaves the product out of the cart.
 */
import { useState } from "react";
import { createSearchMatcher } from "../../../core/rules/search";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { CartPrompt } from "../../cart/cartOutcome";
import { useCartActions } from "../../cart/useCartActions";
import { listProductCodesWithStock, selectCode } from "../../scanning/productCodes";
import { everything, useSellableInventory } from "../../state/useSellableInventory";

/**
 * The limit applies after the search, so a code beyond the first 80 can still be found by typing
 * it.
 */
const MOST_SHOWN = 80;

/** Units are counted by the code that stands on them, so somebody has to say which one is in their hand. */
export function CodeChoiceDialog({ prompt }: { prompt: Extract<CartPrompt, { kind: "code-choice" }> }) {
  const { addProduct, closePrompt } = useCartActions();
  const [search, setSearch] = useState("");
  const inventory = useSellableInventory(everything);
  const { product, selection, variantId } = prompt;
  // Checked against both the code and the variant's name.
  const matches = createSearchMatcher(search);
  // The variant is compared strictly: when the prompt names none, only rows without a variantId
  // stay. For a shirt asked about in size S, the codes of size M drop out.
  const codes = listProductCodesWithStock(product, inventory)
    // A code of another variant would change what was chosen before.
    .filter((row) => row.variantId === variantId && matches([row.code, row.variantName]))
    .slice(0, MOST_SHOWN);
  // The code's fields are spread last, so they win over fields of the same name in the earlier
  // selection. The question closes first, so that closing can't hit one that addProduct raises.
  const choose = (row: (typeof codes)[number]) => {
    closePrompt();
    addProduct(product, { ...selection, ...selectCode(row) });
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
        {codes.map((row) => (
          <li key={`${row.scope}:${row.code}`}>
            <button
              type="button"
              onClick={() => choose(row)}
              className="flex min-h-11 w-full items-center gap-3 py-2 text-left hover:bg-surface-2"
            >
              <span className="min-w-0 flex-1">
                <span className="block font-medium tabular-nums">{row.code}</span>
                <span className="block text-muted text-small">{row.variantName || row.scope}</span>
              </span>
              <span className="rounded-full bg-surface-2 px-3 py-1 font-semibold tabular-nums">{row.quantity}</span>
            </button>
          </li>
        ))}
      </ul>
      {!codes.length && <EmptyPlace text="No hay códigos disponibles con stock." />}
    </QuorviModal>
  );
}
