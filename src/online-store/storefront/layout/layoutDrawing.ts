import type { CSSProperties, ReactNode, SyntheticEvent } from "react";
import type { PremiumDesignSystem } from "../../../store-design/designSystem/designSystem";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import type { PremiumLayoutElementProps } from "../../../store-design/layoutNodes";
import type { PremiumElementNode, PremiumLayoutNode } from "../../../store-design/layoutTree";
import type { StyleOptions } from "./nodeStyles";

/** What all nodes of a free layout share while they are drawn. */
export interface LayoutDrawing extends Omit<StyleOptions, "state"> {
  design: PremiumDesignSystem;
  breakpoint: PremiumBreakpoint | "auto";
  mode: "canvas" | "storefront";
  /** The id of the node that is being edited. */
  selectedId: string;
  onSelect?: (id: string, node: PremiumLayoutNode, event: SyntheticEvent) => void;
  /** Turns the address that the owner has written into the one to open. */
  completeHref?: (href: string) => string;
  renderProductCollection?: (place: ProductCollectionPlace) => ReactNode;
}

export interface ProductCollectionPlace extends Pick<LayoutDrawing, "breakpoint" | "mode"> {
  node: PremiumElementNode;
  props: PremiumLayoutElementProps["productCollection"];
  /** The list's own background. */
  ground: CSSProperties["backgroundColor"];
}
