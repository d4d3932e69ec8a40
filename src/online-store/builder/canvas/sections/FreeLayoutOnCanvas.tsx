/*
 * Draws a section's layout tree with the storefront's renderer in canvas mode and tells it how to
 * draw product collections: the real products where a place selects some, otherwise a sample card.
 * A press in the layout stores the node under the pointer in chosenLayoutNode. The component reads
 * the choice for its own section back and outlines that node through a style rule, so the
 * renderer's props take no part in the marking.
 */
import { type PointerEvent, use, useMemo } from "react";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import { FreeProducts, selectFreeProducts } from "../../../storefront/builderSections/SellingSections";
import type { ProductCollectionPlace } from "../../../storefront/layout/layoutDrawing";
import { PremiumBuilderLayoutRenderer } from "../../../storefront/layout/PremiumBuilderLayoutRenderer";
import { StoreLook } from "../../../storefront/storeLook";
import { chosenLayoutNode, useChosenLayoutNode } from "../../layout/chosenNode";
import { PremiumProductCardPreview } from "../PremiumProductCardPreview";
import type { CanvasContentsProps } from "./canvasContents";

/** Draws a free layout, including the places that are still empty. */
export function FreeLayoutOnCanvas({ section, store, shop, design }: CanvasContentsProps) {
  const { id, settings } = section as PremiumBuilderSection<"layout">;
  const look = use(StoreLook);
  // Choosing another node changes none of the dependencies, so the renderer then gets the same
  // function as before.
  const renderPremiumCanvasProductCollection = useMemo(() => {
    const { products, shelf } = shop;
    return (place: ProductCollectionPlace) => (
      <div data-premium-builder-layout-products="true">
        {selectFreeProducts(products, place, store).length > 0 ? (
          <FreeProducts id={id} place={place} store={store} products={products} shelf={shelf} />
        ) : (
          <div className="w-1/2 max-w-72">
            <PremiumProductCardPreview product={{}} design={look} />
          </div>
        )}
      </div>
    );
  }, [id, store, shop, look]);
  const chosenId = useChosenLayoutNode(id);
  const choose = ({ target }: PointerEvent) => {
    // The search starts at the pressed element and goes outwards, so the innermost node wins. A
    // press beside the nodes finds none and stores an empty id, for which no mark is drawn.
    const pressed = (target as Element).closest("[data-premium-layout-render-node]");
    chosenLayoutNode.setState({
      sectionId: id,
      nodeId: pressed?.getAttribute("data-premium-layout-render-node") ?? "",
    });
  };
  return (
    <div className="bg-white" onPointerDown={choose}>
      {/* The marks are rules of their own: as styles of an element, they would make all elements be drawn again. */}
      <style>{EMPTY_BOXES}</style>
      {chosenId && <style>{markNode(chosenId)}</style>}
      <PremiumBuilderLayoutRenderer
        value={settings.layoutTree}
        designSystem={design.system}
        breakpoint={design.device}
        mode="canvas"
        renderProductCollection={renderPremiumCanvasProductCollection}
      />
    </div>
  );
}

/**
 * Both rules below start with this selector, so their outlines need a selected section and leave
 * out elements that are marked as a preview section.
 */
const CHOSEN_SECTION = '[data-premium-builder-selected="true"]:not([data-premium-builder-preview-section])';

/** Gives empty boxes a height while their section is selected, since otherwise the owner couldn't see them. */
const EMPTY_BOXES = `${CHOSEN_SECTION} :where([data-premium-layout-render-type="section"], [data-premium-layout-render-type="container"]):where(:empty) {
  min-height: 48px;
  outline: calc(1px * var(--canvas-unscale)) dashed #93c5fd;
}`;

/**
 * The widths are multiplied by --canvas-unscale: at a value of 2, the line is 4px wide and lies
 * 2px outside the node.
 */
const markNode = (nodeId: string) => `${CHOSEN_SECTION} [data-premium-layout-render-node="${nodeId}"] {
  outline: calc(2px * var(--canvas-unscale)) dashed #2563eb;
  outline-offset: calc(1px * var(--canvas-unscale));
}`;
