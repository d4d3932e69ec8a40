/*
 * Shows the modal of carts that were put aside, in one of three wordings: for a shop, a restaurant
 * or a seller. The mode settings choose both the selector for useSavedCarts and the set of texts,
 * and SavedCartList draws the result with the rows defined here. Deleting and loading are left to
 * functions that take the stores and the cart.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { deleteSavedCart } from "./deleteSavedCart";
import { loadSavedCartIntoCart } from "./loadSavedCart";
import { SavedCartList, SavedCartSummary } from "./SavedCartList";
import { isSentToCashier } from "./savedCart";
import { listSavedCarts, listSentCarts } from "./savedCartLists";
import { useSavedCarts } from "./useSavedCarts";

/**
 * The three sets need the same fields, since the dialog takes whichever applies apart in one step.
 * The layer text names the modal for back navigation and may be shorter than the title, as it is
 * for a restaurant.
 */
const SHOP = {
  title: "Pedidos guardados",
  layer: "Pedidos guardados",
  hint: "Actualiza manualmente para ver pedidos guardados desde otros dispositivos o perfiles.",
  emptyText: "No hay pedidos guardados.",
};
const RESTAURANT = {
  title: "Borradores del pedido",
  layer: "Borradores",
  hint: "Actualiza manualmente para recuperar borradores guardados por este perfil.",
  emptyText: "No hay borradores guardados.",
};
const SELLER = {
  title: "Enviados a caja",
  layer: "Enviados a caja",
  hint: "Actualiza manualmente para confirmar tus pedidos enviados a caja.",
  emptyText: "No has enviado pedidos a caja.",
};

/**
 * Lists carts that were put aside here, to continue them. Sellers see those that they have sent to the cashier, and can
 * take them back.
 */
export function SavedCartsDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const { restaurantMode, sellerMode } = usePosShell(({ settings }) => settings);
  // Has to test sellerMode first, like the choice of texts below, or the title would describe
  // other carts than those listed.
  const carts = useSavedCarts(sellerMode ? listSentCarts : listSavedCarts);
  // A seller in a restaurant gets the seller's title, hint and empty text. The rows look at
  // restaurantMode alone, so the same person still reads "Comensal general" and "ítem" there.
  const { title, layer, hint, emptyText } = sellerMode ? SELLER : restaurantMode ? RESTAURANT : SHOP;
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={title}
      backLayerId="pos:saved-carts"
      backLayerLabel={layer}
      backLayerPriority={900}
    >
      <SavedCartList hint={hint} emptyText={emptyText} carts={carts}>
        {(cart) => (
          <>
            <SavedCartSummary
              cart={cart}
              unnamed={restaurantMode ? "Borrador sin nombre" : "Pedido guardado"}
              buyer={restaurantMode ? "Comensal general" : "Cliente final"}
              unit={restaurantMode ? "ítem" : "producto"}
            >
              {isSentToCashier(cart) && (
                <p className="text-muted text-small">
                  Enviado por {cart.sentByProfileName || cart.profileName || (restaurantMode ? "Mesero" : "Vendedor")}
                </p>
              )}
              {cart.cloudSynced && <p className="text-good text-small">Sincronizado</p>}
            </SavedCartSummary>
            <div className="flex justify-end gap-2">
              <QuorviSecondaryButton onClick={() => deleteSavedCart(stores, cart)}>
                {sellerMode ? "Retirar" : "Eliminar"}
              </QuorviSecondaryButton>
              {!sellerMode && (
                <QuorviPrimaryButton onClick={() => loadSavedCartIntoCart(stores, cart)}>Cargar</QuorviPrimaryButton>
              )}
            </div>
          </>
        )}
      </SavedCartList>
    </QuorviModal>
  );
}
