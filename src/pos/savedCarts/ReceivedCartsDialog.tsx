/*
 * Shows a modal in which the cashier picks up carts from sellers. The dialog chooses the carts and
 * gives SavedCartList a function that draws each row, so the list handles refreshing and the empty
 * text, while this component supplies the summary and the two buttons. Both buttons pass the
 * stores and the whole cart to functions of their own modules. Neither calls onClose, which goes
 * to the modal alone.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosStores } from "../state/PosSaleProvider";
import { deleteSavedCart } from "./deleteSavedCart";
import { loadSavedCartIntoCart } from "./loadSavedCart";
import { SavedCartList, SavedCartSummary } from "./SavedCartList";
import { listReceivedCarts } from "./savedCartLists";
import { useSavedCarts } from "./useSavedCarts";

/** Lists the carts that sellers have sent to be charged. */
export function ReceivedCartsDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  // The hook gets the selecting function itself, not its result. SavedCartsDialog uses the same
  // hook with other selectors, so the two dialogs differ in what they list.
  const carts = useSavedCarts(listReceivedCarts);
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Pedidos por asesor"
      backLayerId="pos:received-seller-carts"
      backLayerLabel="Pedidos por asesor"
      backLayerPriority={900}
    >
      <SavedCartList
        hint="Actualiza manualmente para ver pedidos enviados a caja por vendedores."
        emptyText="No hay pedidos recibidos de vendedores."
        carts={carts}
      >
        {(cart) => (
          <>
            <SavedCartSummary cart={cart} unnamed="Pedido recibido" buyer="Cliente final">
              <p className="text-muted text-small">
                Vendedor: {cart.sentByProfileName || cart.profileName || "Sin nombre"}
              </p>
            </SavedCartSummary>
            <div className="flex justify-end gap-2">
              <QuorviSecondaryButton onClick={() => deleteSavedCart(stores, cart)}>Quitar</QuorviSecondaryButton>
              <QuorviPrimaryButton onClick={() => loadSavedCartIntoCart(stores, cart)}>
                Cargar en caja
              </QuorviPrimaryButton>
            </div>
          </>
        )}
      </SavedCartList>
    </QuorviModal>
  );
}
