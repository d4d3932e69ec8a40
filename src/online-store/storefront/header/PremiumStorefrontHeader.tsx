import type { StorefrontHeaderProps } from "../storefrontProps";

/** The way home, to the store's pages and to the cart. */
export function PremiumStorefrontHeader(props: StorefrontHeaderProps) {
  const { brand, restaurantMode, navigationLinks, homeHref, cartCount, onOpenCart, sticky } = props;
  return (
    <header
      className={`${sticky ? "sticky top-0" : ""} z-40 flex flex-wrap items-center gap-4 bg-white p-4 text-black`}
    >
      <a href={homeHref} className="font-bold">
        {brand.name}
      </a>
      <nav aria-label="Páginas" className="flex flex-wrap gap-4">
        {navigationLinks.map(({ id, label, href }) => (
          <a key={id} href={href}>
            {label}
          </a>
        ))}
      </nav>
      {onOpenCart && (
        <button type="button" onClick={onOpenCart} className="ml-auto min-h-11">
          {restaurantMode ? "Pedido" : "Carrito"} ({cartCount})
        </button>
      )}
    </header>
  );
}
