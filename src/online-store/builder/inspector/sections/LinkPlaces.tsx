import type { PremiumBuilder } from "../../../../store-design/builderDocument";
import { getPremiumSectionLabel } from "../../../../store-design/builderSection";
import { listPremiumPageSections } from "../../../../store-design/documentPages";
import { isPublicContent } from "../../../../store-design/pageChecklist";

export const LINK_PLACES = "premium-builder-link-places";

/** Where a button can lead on the page at hand: nobody has to know what its parts are called inside. */
export function LinkPlaces({ builder }: { builder: PremiumBuilder }) {
  return (
    <datalist id={LINK_PLACES}>
      <option value="#premium-products">Productos</option>
      {listPremiumPageSections(builder)
        .filter((section) => isPublicContent(section) && section.type !== "button" && section.type !== "link")
        .map((section) => (
          <option key={section.id} value={`#builder-section-${section.id}`}>
            {getPremiumSectionLabel(section)}
          </option>
        ))}
    </datalist>
  );
}
