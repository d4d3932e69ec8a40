/*
 * Gives the components that draw sections on the canvas one shape of props, so they can pass them
 * on with just one part replaced.
 */
import type { PremiumPublicSection } from "../../../../store-design/builderSection";
import type { PremiumDesignSystem } from "../../../../store-design/designSystem/designSystem";
import type { PremiumBreakpoint } from "../../../../store-design/designSystem/recipes";
import type { SectionSurroundings, Shop } from "../../../storefront/storefrontProps";

/** The props of a section's contents on the canvas. */
export interface CanvasContentsProps {
  section: PremiumPublicSection;
  store: SectionSurroundings;
  shop: Shop;
  design: { system: PremiumDesignSystem; device: PremiumBreakpoint };
  /**
   * When true, StoreOwnSection, PicturedSection and SpacerOnCanvas leave out their marks for the
   * owner.
   */
  isPreview: boolean;
}
