import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import { getStandInClasses } from "../builderSections/SectionFrame";
import { CartButton, type CartButtonProps } from "./CartButton";

interface LooseCartButtonProps extends Omit<CartButtonProps, "className"> {
  /** Undefined without designed pages: those always have a header with a cart. */
  header?: PremiumBuilderSection<"header">;
}

/** Whoever has something in the cart can order it, also where the owner has hidden the header, or the cart in it. */
export function LooseCartButton({ header, ...cart }: LooseCartButtonProps) {
  if (!header || cart.cartCount === 0) return null;
  const isEverywhere = !header.visible || !header.settings.cartVisible;
  const devices = isEverywhere ? "" : getStandInClasses(header.responsive);
  if (devices === undefined) return null;
  return (
    <div className={`fixed right-4 bottom-[calc(1rem+env(safe-area-inset-bottom))] z-40 ${devices}`}>
      <CartButton {...cart} className="bg-(--premium-primary) text-(--premium-primary-contrast) shadow-lg" />
    </div>
  );
}
