import type { ReactNode, SyntheticEvent } from "react";
import type { PremiumDesignSystem } from "../../../store-design/designSystem/designSystem";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import type { PremiumLayoutElementProps } from "../../../store-design/layoutNodes";
import type { PremiumElementNode, PremiumLayoutNode } from "../../../store-design/layoutTree";

/** What all nodes of a free layout share while they are drawn. */
export interface LayoutDrawing {
  design: PremiumDesignSystem;
  breakpoint: PremiumBreakpoint | "auto";
  mode: "canvas" | "storefront";
  /** Whether a screen's own settings change what differs from the usual, or take the place of all of them. */
  styleMode: "sparse" | "complete";
  reducedMotion: boolean;
  /** The node that is being edited. */
  selectedId: string;
  onSelect?: (id: string, node: PremiumLayoutNode, event: SyntheticEvent) => void;
  renderProductCollection?: (place: ProductCollectionPlace) => ReactNode;
}

export interface ProductCollectionPlace extends Pick<LayoutDrawing, "breakpoint" | "mode"> {
  node: PremiumElementNode;
  props: PremiumLayoutElementProps["productCollection"];
}
