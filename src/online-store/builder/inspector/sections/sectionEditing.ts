import type { StorefrontCatalog } from "../../../../catalog/snapshot/storefrontCatalog";
import type { PremiumBuilderSection } from "../../../../store-design/builderSection";
import type { PremiumSectionType } from "../../../../store-design/sectionTypes";

/** What each part of a section's form works with. */
export interface SectionEditing<Type extends PremiumSectionType = PremiumSectionType> {
  section: PremiumBuilderSection<Type>;
  /** Takes values as they were typed. */
  onChange: (settings: object) => void;
  /** Missing where there is nothing to choose products from. */
  catalog?: Pick<StorefrontCatalog, "items" | "categories">;
  mediaStoreId: string;
  onOpenImageEditor: () => void;
}
