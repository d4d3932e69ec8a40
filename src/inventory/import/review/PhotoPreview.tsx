/*
 * Enlarges the picture that another component has put into `preview` in the store, and closes by
 * setting it back to null.
 */
import { useStore } from "zustand";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { CatalogImport } from "../catalogImport";
import { ResolvedImportImage } from "../ResolvedImportImage";

export function PhotoPreview({ panel }: { panel: CatalogImport }) {
  const { store, texts, resolver } = panel;
  const preview = useStore(store, (state) => state.preview);
  // The modal exists only while there is a preview, which is why `isOpen` can be constant. Closing
  // works solely through the store.
  if (!preview) return null;
  return (
    <QuorviModal
      isOpen
      title="Vista de la foto"
      maxWidth="sm:max-w-4xl"
      zIndex="z-320"
      backLayerId="inventory:catalog-import:photo"
      backLayerPriority={1_140}
      onClose={() => store.setState({ preview: null })}
    >
      <ResolvedImportImage
        source={preview.image}
        sourcePageUrl={preview.sourcePageUrl}
        resolver={resolver}
        alt={texts.previewAlt}
        failureLabel="No fue posible recuperar esta foto"
        className="h-[65dvh] w-full"
      />
    </QuorviModal>
  );
}
