/*
 * Picks the header component that belongs to the store's style and renders it with the props it
 * was given. It keeps no state, so a header depends on what the storefront passes in.
 */
import type { ComponentType } from "react";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { FashionHeader } from "./FashionHeader";
import { ImmersiveHeader } from "./ImmersiveHeader";
import { InstitutionalHeader } from "./InstitutionalHeader";
import { ModernHeader } from "./ModernHeader";
import { StandardHeader } from "./StandardHeader";
import { StructuredHeader } from "./StructuredHeader";
import { StudioHeader } from "./StudioHeader";

/**
 * Because the record is keyed by the style type, a style added there fails to compile until it has
 * a header here.
 */
const headers: Record<PremiumStorefrontStyle, ComponentType<StorefrontHeaderProps>> = {
  standard: StandardHeader,
  "modern-commerce": ModernHeader,
  "fashion-commerce": FashionHeader,
  "immersive-commerce": ImmersiveHeader,
  "structured-commerce": StructuredHeader,
  "institutional-commerce": InstitutionalHeader,
  "studio-scheduling": StudioHeader,
};

/** Leads to the first page, the other pages, the products and the cart. */
export function PremiumStorefrontHeader(props: StorefrontHeaderProps) {
  // The capital letter makes JSX treat the variable as a component. When the style changes, React
  // mounts a new header and the old one's state is lost.
  const Header = headers[props.storefrontStyle];
  return <Header {...props} />;
}
