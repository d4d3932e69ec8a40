import type { PremiumSectionSettings } from "../../../../store-design/sectionSettings/sectionSettings";
import type { SectionSurroundings } from "../../storefrontProps";

export type HeroContents = ReturnType<typeof describeHero>;

/**
 * Returns the texts and the picture of a cover. On a designed page they are the section's own, and what the owner has
 * emptied stays empty, including buttons. In other stores, the first page shows those of the brand.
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
