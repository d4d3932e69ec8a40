/*
 * Shows the choice for a possible duplicate: combine its photos with the existing product, create
 * it separately, or cancel. The panel's store decides everything: `duplicateId` selects the item
 * and so opens the dialog, and `mergingId` locks it during a merge.
 */
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { type CatalogImport, patchReviewItem } from "../catalogImport";
import { mergeDuplicatePhotos } from "../prepareDrafts";

/** Asks what to do with a found product that the store seems to have already. */
export function DuplicateDialog({ panel }: { panel: CatalogImport }) {
  const { store, texts } = panel;
  const item = useStore(store, ({ items, duplicateId }) => items.find(({ importId }) => importId === duplicateId));
  const isMerging = useStore(store, ({ mergingId }) => mergingId !== "");
  // Closing clears `duplicateId`, so the lookup finds no item and nothing is drawn. The same
  // happens if the item leaves the list.
  if (!item) return null;
  // Merging is offered only if the shell can do it. This is read while rendering and isn't
  // subscribed to.
  const canMerge = panel.getShell().onMergeProductImages !== undefined;
  const close = () => store.setState({ duplicateId: "" });
  // One update selects the item, marks it as not merged and closes the dialog, so no state in
  // between is seen.
  const createSeparate = () =>
    store.setState(({ items }) => ({
      items: patchReviewItem(items, item.importId, { selected: true, mergedIntoInventory: false }),
      duplicateId: "",
    }));
  // During a merge the modal has no close handler and both secondary buttons are disabled, so the
  // person can't choose another outcome halfway.
  return (
    <QuorviModal
      isOpen
      title={texts.duplicateModalTitle}
      maxWidth="sm:max-w-md"
      zIndex="z-310"
      backLayerId="inventory:catalog-import:duplicate"
      backLayerPriority={1_130}
      bodyClassName="flex flex-col gap-2"
      onClose={isMerging ? undefined : close}
    >
      <p className="font-medium">{texts.duplicateFound(item.duplicateProductName)}</p>
      {canMerge && (
        <>
          <p className="mb-2 text-muted">{texts.duplicateExplanation}</p>
          <QuorviPrimaryButton loading={isMerging} onClick={() => void mergeDuplicatePhotos(panel)}>
            Combinar solo las fotos
          </QuorviPrimaryButton>
        </>
      )}
      <QuorviSecondaryButton disabled={isMerging} onClick={createSeparate}>
        {texts.createSeparate}
      </QuorviSecondaryButton>
      <QuorviSecondaryButton disabled={isMerging} onClick={close}>
        Cancelar
      </QuorviSecondaryButton>
    </QuorviModal>
  );
}
