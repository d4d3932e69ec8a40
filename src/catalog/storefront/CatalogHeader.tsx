/*
 * Draws the sticky bar of a store's page in one of three layouts. The list and editorial bars read
 * the store's name and logo from the catalog and share CartButton, while the classic bar shows a
 * title and a wider button with a visible label. In each of them the cart is left out without
 * `onOpenCart`, and disabled at a count of zero unless `opensEmptyCart` is set. The exported
 * component is memoized, so callers save renders by passing the same arrays and callbacks again.
 */
import { ShoppingBag, ShoppingCart } from "lucide-react";
import { memo } from "react";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { StoreLogoView } from "../../ui/images/StoreLogoView";
import { storefrontAccentButtonStyle } from "./merchandising/accentButtonStyle";
import { SocialLinks } from "./SocialLinks";
import type { CatalogHeaderProps } from "./storefrontProps";
import { readStoreIdentity } from "./storeIdentity";

/** The bar that stays at the top while a buyer scrolls. */
export const PublicCatalogHeader = memo(function PublicCatalogHeader(props: CatalogHeaderProps) {
  if (props.variant === "list") return <ListHeader {...props} />;
  if (props.variant === "editorial") return <EditorialHeader {...props} />;
  // Also reached without a variant, so the classic bar is the fallback.
  return <ClassicHeader {...props} />;
});

const BAR = "sticky top-0 z-30 border-line border-b bg-app";
const ROW = "mx-auto w-full max-w-6xl px-4";

/**
 * The default applies to an undefined title too, which is what the page passes for a store that
 * isn't a restaurant. The remaining props are collected as `cart`.
 */
function ClassicHeader({ title = "Explora nuestro catálogo", ...cart }: CatalogHeaderProps) {
  const { onOpenCart, cartLabel = "Ver carrito", cartCount = 0, opensEmptyCart = false } = cart;
  return (
    <header className={BAR}>
      <div className={`${ROW} flex min-h-14 items-center justify-between gap-3 py-1.5`}>
        <p className="min-w-0 font-semibold text-input">{title}</p>
        {onOpenCart && (
          <QuorviPrimaryButton
            icon={ShoppingCart}
            disabled={cartCount === 0 && !opensEmptyCart}
            onClick={onOpenCart}
            className="shrink-0"
          >
            {cartLabel}
            <span className="grid h-5 min-w-5 place-items-center rounded-full bg-current/20 px-1 text-caption tabular-nums">
              {cartCount}
            </span>
          </QuorviPrimaryButton>
        )}
      </div>
    </header>
  );
}

/**
 * `showsZero` keeps the count on the button for an empty cart, unlike in the editorial bar, where
 * the badge appears from 1 on.
 */
function ListHeader(props: CatalogHeaderProps) {
  const { name, slogan, logo } = readStoreIdentity(props.catalog);
  return (
    <header data-public-catalog-list-header className={BAR}>
      <div className={`${ROW} flex items-center gap-3 py-2`}>
        <StoreLogoView store={logo} className="size-12 shrink-0 rounded-control object-cover!" />
        <div className="min-w-0 flex-1">
          <h1 className="truncate font-bold text-input uppercase">{name}</h1>
          {slogan && <p className="line-clamp-2 text-muted text-small">{slogan}</p>}
        </div>
        <CartButton {...props} icon={ShoppingCart} showsZero className="rounded-control border border-line" />
      </div>
    </header>
  );
}

/** Panels that open below this bar rely on its height of 5.6875rem. */
function EditorialHeader({ catalog, socialLinks = [], ...cart }: CatalogHeaderProps) {
  // The strip of 1.6875rem and the row of 4rem add up to the fixed 5.6875rem. A change to one of
  // them must be carried into the total, because the bar cuts off what overflows. For the same
  // reason the row takes at most four social links, and further ones are dropped.
  const { name, logo } = readStoreIdentity(catalog);
  return (
    <header data-public-catalog-editorial-header className={`${BAR} h-[5.6875rem] overflow-hidden`}>
      <p className="h-[1.6875rem] truncate bg-[#000000] px-4 text-center text-[#ffffff] text-small leading-[1.6875rem] tracking-wide [font-variant-caps:all-small-caps]">
        Compra fácil y segura directamente con {name}
      </p>
      <div
        className={`${ROW} grid h-[4rem] grid-cols-[minmax(0,1fr)_auto_auto] items-center gap-2 sm:grid-cols-[1fr_auto_1fr]`}
      >
        <div className="flex min-w-0 items-center gap-2">
          <StoreLogoView store={logo} className="size-9 shrink-0" />
          <h1 className="line-clamp-2 min-w-0 font-semibold text-small uppercase leading-tight sm:text-body sm:tracking-wide">
            {name}
          </h1>
        </div>
        <nav aria-label="Redes sociales de la tienda" className="flex *:w-10 sm:*:w-11">
          <SocialLinks links={socialLinks.slice(0, 4)} />
        </nav>
        <div className="justify-self-end">
          <CartButton {...cart} icon={ShoppingBag} />
        </div>
      </div>
    </header>
  );
}

/**
 * Takes the cart's part of the header's props under the same names, so that both headers can
 * spread theirs onto the button.
 */
interface CartButtonProps
  extends Pick<CatalogHeaderProps, "onOpenCart" | "cartLabel" | "cartCount" | "opensEmptyCart"> {
  icon: typeof ShoppingBag;
  showsZero?: boolean;
  className?: string;
}

function CartButton(props: CartButtonProps) {
  const { onOpenCart, cartLabel = "Ver carrito", cartCount = 0, icon: Icon, showsZero, className = "" } = props;
  // Without a callback there is nothing to open, so the button is left out instead of being
  // disabled.
  if (!onOpenCart) return null;
  // The badge is hidden from screen readers because the label already holds the count: 3 is read
  // as "Ver carrito: 3 productos".
  return (
    <button
      type="button"
      title={cartLabel}
      aria-label={`${cartLabel}: ${cartCount} productos`}
      disabled={cartCount === 0 && !props.opensEmptyCart}
      onClick={onOpenCart}
      className={`relative grid size-11 shrink-0 place-items-center disabled:text-muted ${className}`}
    >
      <Icon size={21} strokeWidth={1.8} aria-hidden />
      {(showsZero || cartCount > 0) && (
        <span
          aria-hidden
          style={storefrontAccentButtonStyle}
          className="absolute top-0 right-0 grid h-5 min-w-5 place-items-center rounded-full px-1 font-semibold text-caption tabular-nums"
        >
          {cartCount}
        </span>
      )}
    </button>
  );
}
