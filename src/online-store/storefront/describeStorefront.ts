import type { CSSProperties } from "react";
import { getCatalogThemeStyle } from "../../catalog/catalogTheme";
import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import { toFields } from "../../core/rules/cloudValues";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { PremiumBuilderSection } from "../../store-design/builderSection";
import { normalizePremiumBuilderTheme } from "../../store-design/builderTheme";
import { getPremiumReadableTextColor } from "../../store-design/designSystem/contrast";
import { buildPremiumDesignTokenVariables } from "../../store-design/designSystem/tokenVariables";
import { findPremiumSection } from "../../store-design/documentPages";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../../store-design/storeConfig";
import { resolvePremiumStorefrontTheme } from "../../store-design/storefrontTheme";
import { paintGround, pickReadable } from "./sections/grounds";
import { buildPremiumStorefrontBrand } from "./viewData/storefrontBrand";

export type Storefront = ReturnType<typeof describeDesign>;

/** Describes what all pages of an online store have in common. */
export const describeStorefront = rememberPerRecord((catalog: StorefrontCatalog) => {
  const { premiumStoreConfig } = catalog.settings;
  const config = normalizePremiumStoreConfig(premiumStoreConfig, toFields(catalog));
  return describeDesign(catalog, config, premiumStoreConfig.builderPublicRoutes?.basePath);
});

/** Does the same for a design that isn't in the catalog yet. */
export function describeDesign(catalog: StorefrontCatalog, config: PremiumStoreConfig, basePath = "") {
  const document = config.builder;
  const look = document?.theme ?? normalizePremiumBuilderTheme({}, config);
  const theme = resolvePremiumStorefrontTheme(look);
  const { primary } = theme.palette;
  const roundUpTo = (mostPx: number) => `${Math.min(theme.radius, mostPx)}px`;
  const variables = {
    ...buildPremiumDesignTokenVariables(look.designSystem),
    "--premium-primary-contrast": getPremiumReadableTextColor(primary),
    // Colours what the catalog draws on this page, such as the cart's button.
    ...getCatalogThemeStyle({ primaryColor: primary }),
    "--control-radius": roundUpTo(14),
    "--card-radius": roundUpTo(20),
  };
  return {
    config,
    document,
    theme,
    brand: buildPremiumStorefrontBrand(catalog, config),
    basePath,
    pageClassName: `premium-design-system premium-storefront-runtime min-h-dvh bg-white text-black ${theme.typographyClassName}`,
    isDark: pickReadable(theme.palette.background) === "#ffffff",
    motion: look.designSystem.motion.reducedMotion,
    pageStyle: { ...theme.rootStyle, ...variables, ...paintGround(theme.palette, theme.palette.background) },
    /** The style for dialogs. It leaves out the page's text colour, which may be unreadable on their background. */
    windowStyle: {
      ...pickVariables(theme.rootStyle),
      ...variables,
      // All buttons in dialogs have the same text colour.
      "--premium-primary-contrast": "var(--store-primary-contrast)",
    } as CSSProperties,
  };
}

/**
 * Returns the section of the header or the footer, which the owner may have hidden, also on one kind of screen.
 * Undefined when the store has no designed pages.
 */
export function findFrameSection<Type extends "header" | "footer">({ document }: Storefront, type: Type) {
  const section = document && findPremiumSection(document, type);
  return section?.type === type ? (section as PremiumBuilderSection<Type>) : undefined;
}

const pickVariables = (style: object) =>
  Object.fromEntries(Object.entries(style).filter(([name]) => name.startsWith("--") || name === "fontFamily"));
