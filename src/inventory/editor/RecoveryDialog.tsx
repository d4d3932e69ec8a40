/*
 * Offers three ways out of an unsaved product: recover it, discard it or just close the dialog.
 * Each is a callback from the caller, so nothing is restored or deleted here.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { ProductRecovery } from "./productEditor";

const shopTexts = {
  title: "Recuperar datos de producto no creado",
  kind: "un producto",
  unnamed: "Producto sin nombre",
};

/**
 * The type makes the compiler demand the same texts as for shops, so a key added to one set can't
 * be forgotten in the other.
 */
const restaurantTexts: typeof shopTexts = {
  title: "Recuperar plato o bebida sin guardar",
  kind: "un plato o bebida",
  unnamed: "Plato o bebida sin nombre",
};

/** Asks whether to continue with a product that was begun and never saved. */
export function RecoveryDialog({
  restaurantMode,
  unsaved,
  recover,
  discard,
  close,
}: ProductRecovery & { restaurantMode: boolean }) {
  const texts = restaurantMode ? restaurantTexts : shopTexts;
  // Closing calls neither recover nor discard. An empty name is replaced by the text for unnamed
  // products, so the box is never blank.
  return (
    <QuorviModal isOpen title={texts.title} maxWidth="sm:max-w-md" onClose={close}>
      <p className="text-muted">Encontramos datos de {texts.kind} que empezaste a crear y no se guardó.</p>
      <p className="my-4 rounded-card border border-line px-3 py-2.5 font-medium">{unsaved.name || texts.unnamed}</p>
      <ModalActions>
        <QuorviSecondaryButton onClick={discard}>Descartar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={recover}>Recuperar</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
