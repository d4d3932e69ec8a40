/*
 * Picks the component that draws a store's cover from the storefront style held in `StoreLook`,
 * and passes the section's props on unchanged.
 */
import { type ComponentType, use } from "react";
import type { PremiumStorefrontStyle } from "../../../../store-design/builderTheme";
import type { SectionProps } from "../../storefrontProps";
import { StoreLook } from "../../storeLook";
import { PremiumImmersiveHero } from "./PremiumImmersiveHero";
import { PremiumInstitutionalHero } from "./PremiumInstitutionalHero";
import { PremiumLandingHero } from "./PremiumLandingHero";
import { PremiumStudioHero } from "./PremiumStudioHero";

const ownHeroes: Partial<Record<PremiumStorefrontStyle, ComponentType<SectionProps<"hero">>>> = {
  "studio-scheduling": PremiumStudioHero,
  "institutional-commerce": PremiumInstitutionalHero,
  "immersive-commerce": PremiumImmersiveHero,
};

/** The cover of a page, in the store's style. */
export function HeroSection(props: SectionProps<"hero">) {
  // The map is partial on purpose: a style without an entry falls back to the landing cover, which
  // tells its styles apart through `chooseLandingLook`.
  const Hero = ownHeroes[use(StoreLook).storefrontStyle] ?? PremiumLandingHero;
  return <Hero {...props} />;
}
