/*
 * Two forms of the button that opens the cart, for headers to choose from. CartButton has a
 * written name and takes its colours from the StoreLook context, and its number is there even at
 * 0. CartSign is an icon whose look comes from its caller, with a badge from the first product on.
 * Both take their spoken name from describeCart and render nothing when no onOpenCart is given.
 */
import { type LucideIcon, ShoppingCart } from "lucide-react";
import { use, useId } from "react";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";

export interface CartButtonProps extends Pick<StorefrontHeaderProps, "cartCount" | "onOpenCart" | "restaurantMode"> {
  className?: string;
}

const describeCart = (restaurantMode: boolean) => (restaurantMode ? "Abrir pedido" : "Abrir carrito");

/** The cart's button with its name and the number of products in it. */
export function CartButton({ cartCount, onOpenCart, restaurantMode, className = "" }: CartButtonProps) {
  // Links the button to its number. The aria-label replaces the button's content for screen
  // readers, so without this description the count would go unheard. The id is unique even when
  // several cart buttons are on the page.
  const countId = useId();
  const { buttonStyleObject } = use(StoreLook);
  // Stands below the hooks, because useId has to run on each render, whether or not there is a
  // cart.
  if (!onOpenCart) return null;
  return (
    <button
      type="button"
      aria-label={describeCart(restaurantMode)}
      aria-describedby={countId}
      onClick={onOpenCart}
      className={`flex min-h-11 shrink-0 items-center gap-2 px-2.5 font-semibold sm:px-3.5 ${className}`}
      style={buttonStyleObject}
    >
      <ShoppingCart size={20} aria-hidden />
      <span className="max-sm:hidden">{restaurantMode ? "Pedido" : "Carrito"}</span>
      <span
        id={countId}
        className="grid h-5 min-w-5 place-items-center rounded-full bg-current/20 px-1 text-caption tabular-nums"
      >
        {cartCount}
      </span>
    </button>
  );
}

interface CartSignProps extends CartButtonProps {
  icon: LucideIcon;
  badge: string;
}

/** The cart's button as a mere icon. The number appears once there is something in the cart. */
export function CartSign({ icon: Icon, badge, cartCount, onOpenCart, restaurantMode, className }: CartSignProps) {
  // At 0 the badge isn't rendered, so the button drops its description too instead of pointing to
  // an id that doesn't exist.
  const countId = useId();
  if (!onOpenCart) return null;
  return (
    <button
      type="button"
      aria-label={describeCart(restaurantMode)}
      aria-describedby={cartCount > 0 ? countId : undefined}
      onClick={onOpenCart}
      className={`relative grid size-11 shrink-0 place-items-center ${className ?? ""}`}
    >
      <Icon size={20} strokeWidth={1.8} aria-hidden />
      {cartCount > 0 && (
        <span
          id={countId}
          className={`absolute -top-0.5 -right-0.5 grid h-5 min-w-5 place-items-center rounded-full px-1 font-semibold text-caption tabular-nums ${badge}`}
        >
          {cartCount}
        </span>
      )}
    </button>
  );
}
