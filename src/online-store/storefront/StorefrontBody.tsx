/*
 * Turns one entry of the page's list of parts into the section that draws it. An entry is either a
 * section object with its own settings or a plain name, and both end in SectionContents, except
 * for the social posts. There the type picks a selling section, which gets the goods as props, or
 * a content section, which is memoized and gets them through ShownGoods.
 */
import { memo, useMemo } from "react";
import type { PremiumPublicSection } from "../../store-design/builderSection";
import type { PremiumSectionSettings } from "../../store-design/sectionSettings/sectionSettings";
import { type ContentSectionType, contentSections, SocialPosts } from "./builderSections/contentSections";
import { pickPhotographedProducts, ShownGoods } from "./builderSections/ProductPhotos";
import { SectionFrame } from "./builderSections/SectionFrame";
import { CatalogSection, FeaturedSection, FreeSection } from "./builderSections/SellingSections";
import type { PagePart } from "./pageParts";
import type { SectionProps, SectionSurroundings, Shop } from "./storefrontProps";

interface PartProps {
  part: PagePart;
  store: SectionSurroundings;
  shop: Shop;
}

/** One part of the page between the header and the footer. */
export function PagePartView({ part, store, shop }: PartProps) {
  // A part that is an object brings its own id and settings and is wrapped in a SectionFrame. A
  // named part gets neither frame nor settings.
  if (typeof part !== "string") {
    return (
      <SectionFrame section={part}>
        <SectionContents store={store} shop={shop} id={part.id} type={part.type} settings={part.settings} />
      </SectionFrame>
    );
  }
  if (part === "socialCarousel") return <SocialPosts store={store} />;
  // The name doubles as the id. For "location" the id stays "location" while the type becomes
  // "contact", since both share one component.
  return <SectionContents store={store} shop={shop} id={part} type={part === "location" ? "contact" : part} />;
}

interface ContentsProps extends SectionProps {
  type: PremiumPublicSection["type"];
  shop: Shop;
}

/**
 * The contents of a section without the element around it. Only the catalog reacts to what a buyer types into the
 * store's search.
 */
export function SectionContents({ type, shop, ...section }: ContentsProps) {
  const { products, shelf } = shop;
  // Stands before the switch because hooks must run on every render, whatever the type. The object
  // stays the same until products or shelf change, so other changes in shop, such as a new search,
  // don't pass a new value to ShownGoods.
  const goods = useMemo(() => ({ products: pickPhotographedProducts(products), shelf }), [products, shelf]);
  switch (type) {
    case "catalog":
      return <CatalogSection {...section} {...shop} settings={section.settings as ListSettings} />;
    case "featuredProducts":
      return (
        <FeaturedSection {...section} products={products} shelf={shelf} settings={section.settings as ListSettings} />
      );
    case "layout":
      return <FreeSection {...section} products={products} shelf={shelf} settings={section.settings as FreeSettings} />;
    default:
      return (
        <ShownGoods value={goods}>
          <ContentSection {...section} type={type} />
        </ShownGoods>
      );
  }
}

type ListSettings = PremiumSectionSettings<"catalog" | "featuredProducts"> | undefined;
type FreeSettings = PremiumSectionSettings<"layout"> | undefined;

/**
 * Skips rendering while id, type, settings and store are the same objects as before. A store
 * object rebuilt on each render would undo this.
 */
const ContentSection = memo(function ContentSection({ type, ...section }: SectionProps & { type: ContentSectionType }) {
  const Contents = contentSections[type] as React.ComponentType<SectionProps>;
  return <Contents {...section} />;
});
