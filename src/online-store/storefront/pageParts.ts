import type { PremiumBuilder } from "../../store-design/builderDocument";
import type { PremiumPublicSection } from "../../store-design/builderSection";
import type { PremiumStorefrontStyle } from "../../store-design/builderTheme";
import { listPremiumPageSections, listPremiumPublicPages } from "../../store-design/documentPages";
import { isPremiumPublicSectionType } from "../../store-design/sectionTypes";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import { type HomeSectionKey, isPremiumStoreSectionEnabled } from "./viewData/storeContents";

/** A section of a designed page, or the key of a section that every store has. */
export type PagePart = PremiumPublicSection | HomeSectionKey;

/** Lists the parts of a page. If nothing on a designed page is visible, the sections that every store has are shown. */
export function listPageParts(config: PremiumStoreConfig, document: PremiumBuilder | null, pageId: string): PagePart[] {
  // The store's own switches only apply to its first page. Other pages show whatever the owner has put there.
  const isOn = ({ type }: PremiumPublicSection) =>
    pageId !== "home" || !isHomeSection(config, type) || isPremiumStoreSectionEnabled(config, type);
  const designed = document ? listShownSections(document, pageId).filter(isOn) : [];
  return designed.length > 0 ? designed : listHomeSections(config);
}

const isHomeSection = ({ sections }: PremiumStoreConfig, type: string) =>
  sections.sectionOrder.some((key) => key === type);

/** The section with the store's location includes its contacts, so the two are never shown both. */
function listHomeSections(config: PremiumStoreConfig): HomeSectionKey[] {
  const hasPlace = isPremiumStoreSectionEnabled(config, "location");
  return config.sections.sectionOrder.filter(
    (key) => isPremiumStoreSectionEnabled(config, key) && !(key === "contact" && hasPlace),
  );
}

const MOST_WIDGETS = 3;

/**
 * Lists the owner's visible sections on one page. Their own code is limited to a few sections, since each runs in a
 * frame and a phone can't handle many.
 */
function listShownSections(document: PremiumBuilder, pageId: string): PremiumPublicSection[] {
  let widgets = 0;
  return listPremiumPageSections(document, pageId).filter(
    (section): section is PremiumPublicSection =>
      section.visible &&
      isPremiumPublicSectionType(section.type) &&
      (section.type !== "programmableWidget" || ++widgets <= MOST_WIDGETS),
  );
}

export const isPartOfType =
  (type: PremiumPublicSection["type"]) =>
  (part: PagePart): boolean =>
    (typeof part === "string" ? part : part.type) === type;

const ANNOUNCING_STYLES: readonly string[] = [
  "modern-commerce",
  "fashion-commerce",
  "immersive-commerce",
  "structured-commerce",
];

/** Returns true for styles that show the store's announcement above the header. */
export const beginsWithAnnouncement = (storefrontStyle: PremiumStorefrontStyle) =>
  ANNOUNCING_STYLES.includes(storefrontStyle);

/**
 * Returns the id of the nearest page with a wanted part, beginning with the given page. Undefined when no page has one.
 */
export function findPageWith(
  config: PremiumStoreConfig,
  document: PremiumBuilder,
  isWanted: (part: PagePart) => boolean,
  pageId: string,
): string | undefined {
  const pageIds = listPremiumPublicPages(document).map(({ id }) => id);
  const byNearness = [...pageIds.filter((id) => id === pageId), ...pageIds];
  return byNearness.find((id) => listPageParts(config, document, id).some(isWanted));
}
