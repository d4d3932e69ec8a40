/*
 * Draws the button of a product card, whose label, icon and press follow from one decision:
 * whether a press may add the product directly. The manner passed by the card picks size and place
 * from a table and settles whether the button is outlined or filled. Colours come from the store's
 * look, read from the context.
 */
import { ArrowUpRight, Plus } from "lucide-react";
import { use } from "react";
import { isCatalogItemSoldOut } from "../../../catalog/storefront/products/productState";
import type { ProductCardProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import type { CardLook } from "./cardLooks";
import { hasOptions } from "./productFacts";

interface CardButtonProps extends ProductCardProps {
  manner: CardLook["button"];
}

const WIDE = "w-full px-2 text-small";
const SIGN = "size-11 shrink-0";
const SHAPES = {
  wide: WIDE,
  coloured: `${WIDE} text-(--section-mark)`,
  outlined: WIDE,
  onPhoto: `pointer-events-auto ml-auto ${SIGN}`,
  besidePrice: SIGN,
};

/**
 * A disabled button still carries the theme's class and inline style. The exclamation marks make
 * these greys win over both.
 */
const FILLED = "disabled:border-gray-200! disabled:bg-gray-100! disabled:text-gray-950/60!";

/** Adds a product to the cart, or opens it when it has options to choose. */
export function CardButton({ item, restaurantMode, onOpenProduct, onAddProduct, manner }: CardButtonProps) {
  const theme = use(StoreLook);
  // A product with options opens instead, since something must be chosen first, and so does any
  // product when no onAddProduct is given. The click handler relies on this check before it calls
  // onAddProduct.
  const adds = onAddProduct !== undefined && !hasOptions(item);
  const label = adds ? "Agregar" : "Ver detalle";
  const Icon = adds ? Plus : ArrowUpRight;
  const isOutlined = manner === "outlined" || manner === "coloured";
  return (
    <button
      type="button"
      disabled={onAddProduct !== undefined && isCatalogItemSoldOut(item)}
      aria-label={adds ? `Agregar ${item.name}${restaurantMode ? " al pedido" : ""}` : `Ver detalle de ${item.name}`}
      title={adds && restaurantMode ? "Agregar al pedido" : label}
      onClick={() => (adds ? onAddProduct(item) : onOpenProduct(item))}
      className={`inline-flex min-h-11 items-center justify-center gap-1.5 font-semibold disabled:cursor-not-allowed ${SHAPES[manner]} ${isOutlined ? "border border-current disabled:opacity-50" : `${FILLED} ${theme.buttonPrimaryClassName}`}`}
      style={isOutlined ? theme.buttonStyleObject : theme.primaryButtonStyleObject}
    >
      <Icon size={18} strokeWidth={2.2} aria-hidden className="shrink-0" />
      {manner !== "onPhoto" && manner !== "besidePrice" && label}
    </button>
  );
}
