/*
 * Draws one section inside its editing frame. `describeCanvasSection` looks at the section and
 * gives the component for its contents, the marks for the frame and whether there is a picture to
 * edit; without one, the frame gets no handler for pictures.
 */
import { memo } from "react";
import type { PremiumPublicSection } from "../../../store-design/builderSection";
import type { SectionSurroundings, Shop } from "../../storefront/storefrontProps";
import { describeCanvasSection } from "./canvasSections";
import { PremiumBuilderSectionFrame, type SelectSection } from "./PremiumBuilderSectionFrame";
import type { PremiumCanvasSectionActions } from "./sectionActions";
import type { CanvasContentsProps } from "./sections/canvasContents";

interface CanvasSectionProps {
  section: PremiumPublicSection;
  store: SectionSurroundings;
  shop: Shop;
  design: CanvasContentsProps["design"];
  isSelected: boolean;
  isPreview: boolean;
  onSelect: SelectSection;
  onImageEdit: (sectionId: string) => void;
  actions?: PremiumCanvasSectionActions;
}

/** `memo` makes an edit redraw only the section that it concerns. */
export const CanvasSection = memo(function CanvasSection({
  store,
  shop,
  design,
  onImageEdit,
  ...frame
}: CanvasSectionProps) {
  // Read from the rest object instead of being destructured above, because the frame needs
  // `section` and `isPreview` as well as the contents.
  const { section, isPreview } = frame;
  const { Contents, hasImage, marks } = describeCanvasSection(section);
  return (
    <PremiumBuilderSectionFrame {...frame} marks={marks} onImageEdit={hasImage ? onImageEdit : undefined}>
      <Contents section={section} store={store} shop={shop} design={design} isPreview={isPreview} />
    </PremiumBuilderSectionFrame>
  );
});
