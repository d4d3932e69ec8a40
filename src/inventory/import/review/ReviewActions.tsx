/*
 * Ends the review, either by closing the import or by continuing with the selected products. The
 * buttons take their state from the store, and `continueWithSelection` does the actual work.
 */
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { type CatalogImport, isItemSelected } from "../catalogImport";
import { continueWithSelection } from "../prepareDrafts";

export function ReviewActions({ panel }: { panel: CatalogImport }) {
  const { store, adapt } = panel;
  const isPreparing = useStore(store, ({ step }) => step === "preparing");
  const label = useStore(store, ({ progress }) => progress.label);
  const selectedCount = useStore(store, ({ items }) => items.filter(isItemSelected).length);
  // Without a batch this is false, just as with an empty one. With nothing selected, it alone
  // decides whether the main button can be pressed.
  const hasBatch = useStore(store, ({ batch }) => (batch?.products.length ?? 0) > 0);
  // Three selected products give "Continuar con 3". With none selected, the other label offers to
  // go on without taking any.
  const next = selectedCount > 0 ? `Continuar con ${selectedCount}` : "Marcar lote y continuar";
  return (
    <ModalActions className="mt-auto">
      {/* The batch isn't finished by this, so it can be opened again. */}
      <QuorviSecondaryButton disabled={isPreparing} onClick={() => panel.getShell().onClose()}>
        Cancelar
      </QuorviSecondaryButton>
      <QuorviPrimaryButton
        loading={isPreparing}
        disabled={selectedCount === 0 && !hasBatch}
        onClick={() => void continueWithSelection(panel)}
      >
        {isPreparing ? adapt(label) : next}
      </QuorviPrimaryButton>
    </ModalActions>
  );
}
