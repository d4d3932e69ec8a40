import type { ReactNode } from "react";
import { CardList } from "../../../ui/longList/CardList";
import type { StorefrontProduct } from "../storefrontProps";

interface ProductCardsProps {
  products: readonly StorefrontProduct[];
  /** True when the cards stand below each other. */
  isList?: boolean;
  isStretched?: boolean;
  children: (product: StorefrontProduct, place: number) => ReactNode;
}

const readKey = ({ id }: StorefrontProduct) => id;
const countOne = () => 1;

/** Returns two columns for a phone, three for a tablet, and four where there is room for them. */
function countColumns(width: number): number {
  if (width < 700) return 2;
  return width < 940 ? 3 : 4;
}

/** Draws only the cards in view, however many products a store has. */
export function ProductCards({ products, isList, isStretched, children }: ProductCardsProps) {
  return (
    <CardList
      items={products}
      readKey={readKey}
      countColumns={isList ? countOne : countColumns}
      isStretched={isStretched}
    >
      {children}
    </CardList>
  );
}
