/*
 * Decides for each type of section how the canvas draws it, whether its picture can be edited and
 * which data attributes describe it. The table holds only the types that differ from the store's
 * own drawing, and `describeCanvasSection` fills in the defaults for the rest.
 */
import type { ComponentType } from "react";
import type { PremiumPublicSection } from "../../../store-design/builderSection";
import type { PremiumPublicSectionType } from "../../../store-design/sectionTypes";
import { CategoriesOnCanvas } from "./sections/CategoriesOnCanvas";
import type { CanvasContentsProps } from "./sections/canvasContents";
import { FreeLayoutOnCanvas } from "./sections/FreeLayoutOnCanvas";
import { PicturedSection } from "./sections/PicturedSection";
import { ProductListOnCanvas } from "./sections/ProductListOnCanvas";
import { SpacerOnCanvas } from "./sections/SpacerOnCanvas";
import { StoreOwnSection } from "./sections/StoreOwnSection";
import { WidgetSummary } from "./sections/WidgetSummary";

type Marks = Record<`data-${string}`, string | undefined>;

interface CanvasFace {
  /** Draws the section. When missing, it is drawn by the store's own component, as buyers see it. */
  Contents?: ComponentType<CanvasContentsProps>;
  /** True when the section has a picture of its own, which the image editor can open. */
  hasImage?: boolean;
  /**
   * The section frame sets its own attributes after these, so a mark with the same name as one of
   * them would be lost.
   */
  getMarks?: (section: PremiumPublicSection) => Marks;
}

const PICTURED: CanvasFace = { Contents: PicturedSection, hasImage: true };
/**
 * Has no `hasImage`, since the pictures in a list belong to the products and not to the section.
 */
const LIST: CanvasFace = { Contents: ProductListOnCanvas, getMarks: markList };

const canvasFaces: Partial<Record<PremiumPublicSectionType, CanvasFace>> = {
  hero: PICTURED,
  textImage: PICTURED,
  gallery: PICTURED,
  image: PICTURED,
  categories: { Contents: CategoriesOnCanvas },
  featuredProducts: LIST,
  catalog: LIST,
  layout: { Contents: FreeLayoutOnCanvas },
  newsletter: { getMarks: () => ({ "data-premium-builder-form-preview": "true" }) },
  programmableWidget: {
    Contents: WidgetSummary,
    getMarks: ({ id }) => ({ "data-premium-builder-programmable-preview": id }),
  },
  spacer: { Contents: SpacerOnCanvas },
};

/**
 * A type without an entry, or with one that lacks `Contents`, such as `newsletter`, gets
 * `StoreOwnSection`. `marks` is undefined when the entry has no `getMarks`.
 */
export function describeCanvasSection(section: PremiumPublicSection) {
  const { Contents = StoreOwnSection, hasImage = false, getMarks }: CanvasFace = canvasFaces[section.type] ?? {};
  return { Contents, hasImage, marks: getMarks?.(section) };
}

function markList({ settings }: PremiumPublicSection): Marks {
  // Narrows the settings to those of a product list; others get no marks.
  if (!("collectionConfig" in settings)) return {};
  const { layout, cardStyle, collectionConfig } = settings;
  const { searchEnabled, filtersEnabled, sortEnabled, viewToggleEnabled } = collectionConfig;
  // One way to explore is enough: with only sorting enabled the mark is "true". With none it is
  // undefined, and React leaves the attribute out.
  const canExplore = searchEnabled || filtersEnabled || sortEnabled || viewToggleEnabled;
  return {
    "data-premium-builder-product-layout": layout,
    "data-premium-builder-product-card-style": cardStyle || "theme",
    "data-premium-builder-product-discovery-preview": canExplore ? "true" : undefined,
  };
}
