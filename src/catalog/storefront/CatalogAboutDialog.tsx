/*
 * Renders a store's blocks in a modal, one below the other: image blocks become galleries and the
 * others rich text. The list first passes through `mergeNeighbouringImages`, so the keys are the
 * ids of the merged blocks. An empty list still opens the window, with a sentence in place of the
 * content.
 */
import type { CSSProperties } from "react";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { RichTextView } from "../../ui/richText/RichTextView";
import { type CatalogAboutBlock, mergeNeighbouringImages } from "../about/aboutBlocks";
import { CatalogAboutGallery } from "../about/CatalogAboutGallery";

interface CatalogAboutDialogProps {
  blocks: readonly CatalogAboutBlock[];
  themeStyle: CSSProperties;
  /**
   * `isOpen` is constantly true in the modal, so the parent closes the window by no longer
   * rendering it.
   */
  onClose: () => void;
}

/** Shows the store's own texts and photos about itself. */
export default function CatalogAboutDialog({ blocks, themeStyle, onClose }: CatalogAboutDialogProps) {
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={onClose}
      title="Quienes somos"
      maxWidth="sm:max-w-3xl"
      mobileFull
      allowTouchScroll
      panelStyle={themeStyle}
    >
      <div className="flex flex-col gap-6">
        {mergeNeighbouringImages(blocks).map((block) =>
          block.type === "image" ? (
            <CatalogAboutGallery key={block.id} block={block} />
          ) : (
            <RichTextView key={block.id} text={block.content} />
          ),
        )}
        {blocks.length === 0 && <p className="text-muted">Pronto tendremos mas informacion de esta tienda.</p>}
      </div>
    </QuorviModal>
  );
}
