import type { PremiumBuilder } from "../../store-design/builderDocument";
import type { PremiumPublicSection } from "../../store-design/builderSection";
import type { PremiumStorefrontStyle } from "../../store-design/builderTheme";
import { listPremiumPageSections, listPremiumPublicPages } from "../../store-design/documentPages";
import { isPremiumPublicSectionType } from "../../store-design/sectionTypes";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";
import { type HomeSectionKey, isPremiumStoreSectionEnabled } from "./viewData/storeContents";

/** A section of a designed page, or one of those that every store has. */
export type PagePart = PremiumPublicSection | HomeSectionKey;

/** A page on which nothing is left to see shows what every store has. */
export function listPageParts(config: PremiumStoreConfig, document: PremiumBuilder | null, pageId: string): PagePart[] {
  // The store's own switches rule its first page. Other pages show whatever their owner put there.
  const isOn = ({ type }: PremiumPublicSection) =>
    pageId !== "home" || !isHomeSection(config, type) || isPremiumStoreSectionEnabled(config, type);
  const designed = document ? listShownSections(document, pageId).filter(isOn) : [];
  return designed.length > 0 ? designed : listHomeSections(config);
}

const isHomeSection = ({ sections }: PremiumStoreConfig, type: string) =>
  sections.sectionOrder.some((key) => key === type);

/** The store's place and its contacts are one section. */
function listHomeSections(config: PremiumStoreConfig): HomeSectionKey[] {
  const hasPlace = isPremiumStoreSectionEnabled(config, "location");
  return config.sections.sectionOrder.filter(
    (key) => isPremiumStoreSectionEnabled(config, key) && !(key === "contact" && hasPlace),
  );
}

const MOST_WIDGETS = 3;

/** What the owner shows on one page. Their own code runs in frames, and a phone bears only a few. */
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

/** With what the store has to say today, above its own name. */
export const beginsWithAnnouncement = (storefrontStyle: PremiumStorefrontStyle) =>
  ANNOUNCING_STYLES.includes(storefrontStyle);

/** The page that is about something, or else the first one that has it. Undefined where none has. */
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
