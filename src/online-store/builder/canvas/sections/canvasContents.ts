import type { PremiumPublicSection } from "../../../../store-design/builderSection";
import type { PremiumDesignSystem } from "../../../../store-design/designSystem/designSystem";
import type { PremiumBreakpoint } from "../../../../store-design/designSystem/recipes";
import type { SectionSurroundings, Shop } from "../../../storefront/storefrontProps";

/** What the canvas gives a section to draw its contents from. */
export interface CanvasContentsProps {
  section: PremiumPublicSection;
  store: SectionSurroundings;
  shop: Shop;
  design: { system: PremiumDesignSystem; device: PremiumBreakpoint };
  isPreview: boolean;
}
