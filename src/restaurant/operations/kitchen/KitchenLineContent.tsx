import type { ReactNode } from "react";
import type { KitchenLine } from "../../kitchen/kitchenLines";
import type { CardPartProps } from "../boardView";

interface KitchenLineContentProps extends CardPartProps {
  line: KitchenLine;
  /** What the line shows everywhere: its dish, and what to mind about it. */
  children: ReactNode;
}

/** A card's line where the kitchen is followed line by line: its frame tells how late it is, its buttons what to do next. */
export function KitchenLineContent({ children }: KitchenLineContentProps) {
  return children;
}
