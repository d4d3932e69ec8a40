/*
 * Gives access to the store's links on screens where the header bar can't show them. StoreMenu
 * decides between a plain link to the products and a button, and holds whether the panel is open.
 * OpenMenu exists only while it is open and lists products, pages, categories and the contact link
 * in a SidePanel. A click inside the list goes to the storefront's followLink first and then
 * closes the panel.
 */
import { Menu, MessageCircle } from "lucide-react";
import { type MouseEvent, use, useState } from "react";
import { SidePanel } from "../SidePanel";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { CategoryButtons, HeaderLinks, MOST_LINKS } from "./HeaderLinks";

interface StoreMenuProps extends StorefrontHeaderProps {
  /** Names the link to all products. */
  productsLabel?: string;
  /**
   * Hides the menu where the bar shows the links itself. It is ignored when there are more links than fit into the bar.
   */
  className?: string;
  /**
   * The number of page links that the bar shows. It should equal the number given to the bar's own
   * links, or some pages may be in neither place.
   */
  most?: number;
}

/**
 * Opens the store's links where the bar has no room for them. If the store has neither pages nor categories, a link to
 * its products stands there instead.
 */
export function StoreMenu({ className = "", most = MOST_LINKS, ...header }: StoreMenuProps) {
  const { restaurantMode, navigationLinks, categories, productsHref } = header;
  // The default depends on restaurantMode, so it can't stand in the parameter list. The rest
  // object may still carry an undefined label, which is why OpenMenu gets this value after the
  // spread.
  const { productsLabel = restaurantMode ? "Ver menú" : "Ver productos" } = header;
  const [isOpen, setIsOpen] = useState(false);
  // With most = 4, a store with five pages loses className, so "md:hidden" no longer applies and
  // the button stays on wide screens. With four pages className is kept.
  const look = `flex min-h-11 min-w-11 shrink-0 items-center justify-center ${navigationLinks.length > most ? "" : className}`;
  const sign = <Menu size={22} strokeWidth={1.8} aria-hidden />;
  // A panel without pages and categories would hold little more than the products link, so one tap
  // leads there directly.
  if (navigationLinks.length + categories.length === 0) {
    return (
      <a href={productsHref || "#premium-products"} aria-label={productsLabel} title={productsLabel} className={look}>
        {sign}
      </a>
    );
  }
  // The panel is mounted on opening and removed on closing, so it keeps nothing from one opening
  // to the next.
  return (
    <>
      <button
        type="button"
        aria-label={restaurantMode ? "Páginas del restaurante" : "Páginas de la tienda"}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(true)}
        className={look}
      >
        {sign}
      </button>
      {isOpen && <OpenMenu {...header} productsLabel={productsLabel} onClose={() => setIsOpen(false)} />}
    </>
  );
}

/**
 * The important mark lets long names wrap even where another class forbids line breaks.
 */
const ENTRY = "flex min-h-12 w-full items-center px-4 whitespace-normal! text-left text-input hover:bg-surface-2";

function OpenMenu({
  onClose,
  productsLabel,
  ...header
}: StorefrontHeaderProps & { productsLabel: string; onClose: () => void }) {
  const { brand, restaurantMode, productsHref, contactUrl, navigationLinks, followLink } = header;
  const { buttonPrimaryClassName, primaryButtonStyleObject } = use(StoreLook);
  // Sits on the wrapper and receives the clicks that bubble up from the entries, so they need no
  // handlers of their own. A click on the empty space between them closes the menu, too.
  const choose = (click: MouseEvent) => {
    followLink(click);
    onClose();
  };
  // Avoids a second entry for the same address. The comparison is exact: if a page link has the
  // href "/productos" and productsHref is the same, the extra link is left out, but "/productos/"
  // would count as different.
  const hasProductsLink = navigationLinks.some(({ href }) => href === productsHref);
  return (
    <SidePanel
      label={brand.name}
      width="min(22rem, 88%)"
      head={<p className="truncate font-bold text-input">{brand.name}</p>}
      closeLabel="Cerrar menú"
      onClose={onClose}
    >
      {/* biome-ignore lint/a11y: whatever is chosen here closes the menu */}
      <div onClick={choose} className="flex flex-1 flex-col pt-2 pb-6">
        {!hasProductsLink && (
          <a href={productsHref || "#premium-products"} className={`${ENTRY} font-semibold`}>
            {productsLabel}
          </a>
        )}
        <HeaderLinks
          navigationLinks={navigationLinks}
          most={navigationLinks.length}
          className="flex flex-col"
          link={`${ENTRY} font-semibold aria-[current]:text-(--premium-primary)`}
        />
        {header.categories.length > 0 && (
          <p className="mt-2 border-line border-t px-4 pt-4 pb-1 text-small opacity-70">
            {restaurantMode ? "Del menú" : "Categorías"}
          </p>
        )}
        <CategoryButtons
          {...header}
          label="Categorías"
          most={header.categories.length}
          className="flex flex-col"
          button={ENTRY}
        />
        {contactUrl && (
          <a
            href={contactUrl}
            target="_blank"
            rel="noopener noreferrer"
            className={`mx-4 mt-auto flex min-h-12 items-center justify-center gap-2 font-semibold ${buttonPrimaryClassName}`}
            style={primaryButtonStyleObject}
          >
            <MessageCircle size={20} aria-hidden />
            {restaurantMode ? "Hablar con el restaurante" : "Hablar con la tienda"}
          </a>
        )}
      </div>
    </SidePanel>
  );
}
