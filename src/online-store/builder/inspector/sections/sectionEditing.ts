import type { StorefrontCatalog } from "../../../../catalog/snapshot/storefrontCatalog";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import type { PremiumSectionType } from "../../../../store-design/sectionTypes";

/** The props of every part of a section's form. */
export interface SectionEditing<Type extends PremiumSectionType = PremiumSectionType> {
  section: PremiumBuilderSection<Type>;
  /** Accepts values as they were typed. */
  onChange: (settings: object) => void;
  /** Missing where there are no products to choose from. */
  catalog?: Pick<StorefrontCatalog, "items" | "categories">;
  mediaStoreId: string;
  onOpenImageEditor: () => void;
}
