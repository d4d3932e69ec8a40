/*
 * Shows a form with one field that is bound straight to savedCartName in the sale store.
 * Submitting passes only the stores, so the name has to be in the store by then, and whoever opens
 * the dialog decides what the field starts with.
 */
import { capitalizeWords } from "../../core/rules/text";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { FormDialog } from "../../ui/modal/FormDialog";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { saveCartAsSavedCart } from "./saveCartAsSavedCart";

/** Asks for the name under which the cart can be found again. */
export function SaveCartDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const name = usePosSale(({ savedCartName }) => savedCartName);
  // Only an empty cart blocks saving. An empty name doesn't, since SavedCartSummary shows a
  // substitute title for it.
  const isEmpty = usePosSale(({ cart }) => cart.length === 0);
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  return (
    <FormDialog
      onClose={onClose}
      onSubmit={() => saveCartAsSavedCart(stores)}
      canSubmit={!isEmpty}
      title={restaurantMode ? "Guardar borrador" : "Guardar pedido"}
      maxWidth="sm:max-w-md"
    >
      <QuorviTextField
        autoFocus
        id="pos-saved-cart-name"
        label={restaurantMode ? "Nombre del borrador" : "Nombre del pedido"}
        placeholder={restaurantMode ? "Ej. Mesa 4 pendiente" : "Ej. Pedido de Laura"}
        autoComplete="off"
        maxLength={120}
        value={name}
        onChange={({ target }) => stores.sale.setState({ savedCartName: capitalizeWords(target.value) })}
      />
    </FormDialog>
  );
}
