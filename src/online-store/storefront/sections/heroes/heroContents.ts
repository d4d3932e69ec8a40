import type { PremiumSectionSettings } from "../../../../store-design/sectionSettings/sectionSettings";
import type { SectionSurroundings } from "../../storefrontProps";

export type HeroContents = ReturnType<typeof describeHero>;

/**
 * What a cover says and shows. One of a designed page has its own texts and picture, and what its owner emptied there stays
 * away, a button too; the first page of any other store has those of its brand.
 */
export function describeHero(
  settings: PremiumSectionSettings<"hero"> | undefined,
  { brand }: Pick<SectionSurroundings, "brand">,
  usualLabels = { primary: brand.ctaPrimaryLabel, secondary: brand.ctaSecondaryLabel },
) {
  return {
    title: settings?.title ?? brand.heroTitle,
    subtitle: settings?.subtitle ?? brand.heroSubtitle,
    primaryLabel: settings?.primaryCta ?? usualLabels.primary,
    secondaryLabel: settings?.secondaryCta ?? usualLabels.secondary,
    imageUrl: settings?.imageUrl ?? brand.coverImageUrl,
    altText: settings?.altText || brand.name,
    animation: settings?.animation ?? "zoom",
    framing: {
      imageFit: settings?.imageFit ?? brand.coverImageFit,
      imageFocalPoint: settings?.imageFocalPoint ?? brand.coverImageFocalPoint,
      imageCrop: settings?.imageCrop,
    },
  };
}
