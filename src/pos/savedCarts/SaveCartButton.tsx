/*
 * Draws the button that puts the current cart aside, and a small menu above it when there is a
 * choice to make. A press goes one of three ways: a seller's cart is sent to the cashier, a cart
 * that belongs to a saved one opens the menu, and any other opens the dialog for the name. The
 * dialogs are opened by writing the dialog field of the sale store, not by a callback.
 */
import { FilePlus, Save, Send } from "lucide-react";
import { memo } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { useDropdown } from "../../ui/menu/useDropdown";
import { getPosService } from "../sale/posDerived";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { saveCartAsSavedCart } from "./saveCartAsSavedCart";
import { findLoadedSavedCart } from "./savedCartLists";
import { sendCartToCashier } from "./sendCartToCashier";

/** Puts the cart aside. One that came from a list can go back to its place there, or be kept besides it. */
export const SaveCartButton = memo(function SaveCartButton() {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const { restaurantMode, sellerMode } = settings;
  const isShown = usePosSale(({ serviceMode, editingLayaway }) => {
    const { tableOrderAllowed, serviceBlocked } = getPosService(settings, serviceMode);
    // A sale that is being changed would be sold again from the list.
    return !tableOrderAllowed && !serviceBlocked && editingLayaway === null;
  });
  const isDisabled = usePosSale(({ cart, isProcessing }) => cart.length === 0 || isProcessing);
  // Undefined when the sale belongs to no saved cart. The menu tests it again besides isOpen, so
  // it disappears together with that cart.
  const loadedCart = usePosSale((state) => findLoadedSavedCart(state, settings));
  const what = restaurantMode ? "borrador" : "pedido";
  const { box, isOpen, toggle, close } = useDropdown({ id: "pos:save-options", label: `Guardar ${what}` });
  // This has to stay below all the hooks, because React needs the same hooks in the same order on
  // each render.
  if (!isShown) return null;

  const title = sellerMode ? "Enviar a caja" : `Guardar ${what}`;
  // Empties the name first, so that the new cart's form doesn't open with a name that is still in
  // the store.
  const askName = () => stores.sale.setState({ savedCartName: "", dialog: "save-cart" });
  const hasOptions = loadedCart !== undefined && !sellerMode;
  const save = () => {
    if (sellerMode) return sendCartToCashier(stores);
    if (hasOptions) toggle();
    else stores.sale.setState({ dialog: "save-cart" });
  };
  return (
    <div ref={box} className="relative">
      <QuorviSecondaryButton
        icon={sellerMode ? Send : Save}
        title={title}
        aria-label={title}
        aria-haspopup={hasOptions ? "menu" : undefined}
        aria-expanded={hasOptions ? isOpen : undefined}
        disabled={isDisabled}
        onClick={save}
        className="min-h-12 w-12 px-0"
      />
      {isOpen && loadedCart && (
        <div
          role="menu"
          aria-label={`Opciones para guardar ${what}`}
          className="absolute bottom-full left-0 z-20 mb-1 w-64 max-w-[calc(100vw-1.5rem)] rounded-card border border-line bg-surface p-1 shadow-lg"
        >
          <MenuEntries
            onClose={close}
            entries={[
              {
                label: "Actualizar el mismo",
                description: loadedCart.name || (restaurantMode ? "Borrador guardado" : "Pedido guardado"),
                icon: Save,
                // Saves at once, without asking for a name. The flag sets this apart from the name
                // dialog, which calls the same function without it.
                open: () => saveCartAsSavedCart(stores, { updateLoadedSavedCart: true }),
              },
              { label: "Guardar como nuevo", icon: FilePlus, open: askName },
            ]}
          />
        </div>
      )}
    </div>
  );
});
