/*
 * Builds a datalist of link targets from the builder document: public pages as paths, a fixed
 * anchor for the products, and public sections as anchors. It shows nothing by itself; a text
 * field offers the entries by naming this id in its `list` attribute, and other addresses can
 * still be typed.
 */
import type { PremiumBuilder } from "../../../../store-design/builderDocument";
import { getPremiumSectionLabel } from "../../../../store-design/builderSection";
import { listPremiumPageSections, listPremiumPublicPages } from "../../../../store-design/documentPages";
import { isPublicContent } from "../../../../store-design/pageChecklist";
import { getPremiumPageSegment } from "../../../../store-design/storeRoute";

/**
 * An id has to be unique on the page, so one LinkPlaces serves all the fields that name it.
 */
export const LINK_PLACES = "premium-builder-link-places";

/** Suggests where a button can lead, since nobody knows the addresses of the pages and their sections. */
export function LinkPlaces({ builder }: { builder: PremiumBuilder }) {
  // The home page becomes "/" and any other page "/" followed by its segment. Sections of type
  // "button" and "link" are left out as targets.
  return (
    <datalist id={LINK_PLACES}>
      {listPremiumPublicPages(builder).map((page) => (
        <option key={page.id} value={`/${page.type === "home" ? "" : getPremiumPageSegment(page)}`}>
          {page.title || "Inicio"}
        </option>
      ))}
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
