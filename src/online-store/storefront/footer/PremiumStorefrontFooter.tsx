/*
 * Picks the footer that belongs to the store's style and passes it all props unchanged. Three of
 * the seven styles share the commerce footer.
 */
import type { ComponentType } from "react";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { StorefrontFooterProps } from "../storefrontProps";
import { CommerceFooter } from "./CommerceFooter";
import { FashionFooter } from "./FashionFooter";
import { ImmersiveFooter } from "./ImmersiveFooter";
import { StandardFooter } from "./StandardFooter";
import { StudioFooter } from "./StudioFooter";

/**
 * The Record type makes the compiler demand an entry for every style, so a new style can't be
 * added without choosing its footer.
 */
const footers: Record<PremiumStorefrontStyle, ComponentType<StorefrontFooterProps>> = {
  standard: StandardFooter,
  "modern-commerce": CommerceFooter,
  "fashion-commerce": FashionFooter,
  "immersive-commerce": ImmersiveFooter,
  "structured-commerce": CommerceFooter,
  "institutional-commerce": CommerceFooter,
  "studio-scheduling": StudioFooter,
};

/** Shows who sells here, how to contact them, and links to other pages. */
export function PremiumStorefrontFooter(props: StorefrontFooterProps) {
  const Footer = footers[props.storefrontStyle];
  return <Footer {...props} />;
}
