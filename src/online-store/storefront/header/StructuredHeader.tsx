/*
 * Draws two rows in the same paint: the bar with brand, catalogue link, search, contact, cart and
 * menu, and below it a strip with the way home and the first pages. The strip is built first and
 * handed to HeaderBar, which places it. On narrow screens the search moves into a row of its own.
 */
import { LayoutGrid } from "lucide-react";
import { FrameWidth, paintBar } from "../FrameWidth";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { BrandLink } from "./BrandLink";
import { CartButton } from "./CartButton";
import { ContactLink } from "./ContactLink";
import { HeaderBar } from "./HeaderBar";
import { HeaderLinks } from "./HeaderLinks";
import { HeaderSearch } from "./HeaderSearch";
import { StoreMenu } from "./StoreMenu";

/**
 * Sets no colour, only opacity, so that the links keep the text colour of whatever paint lies
 * behind them.
 */
const LINK = "whitespace-nowrap font-medium text-small opacity-85 hover:opacity-100";

/** The header of the style "structured-commerce", in which the categories come first. */
export function StructuredHeader(props: StorefrontHeaderProps) {
  const { restaurantMode, homeHref, productsHref, contactUrl, palette } = props;
  // Derived once and used for both the strip and the bar, so that they can't differ. Borders and
  // hover effects use the current text colour and therefore follow the palette, too.
  const paint = paintBar(palette.secondary);
  // The limit of four pages here and the one given to StoreMenu belong together: from the fifth
  // page on, the menu button also stays on wide screens. Change both at once.
  const aisles = (
    <div style={paint}>
      <FrameWidth className="sideways-row flex gap-5 border-current/20 border-t">
        <a href={homeHref || "#premium-store-top"} className={`flex min-h-11 shrink-0 items-center ${LINK}`}>
          {restaurantMode ? "Restaurante" : "Tienda principal"}
        </a>
        <HeaderLinks {...props} most={4} className="flex gap-5" link={LINK} />
      </FrameWidth>
    </div>
  );
  return (
    <HeaderBar {...props} mark="data-premium-structured-header" hasSearchRow className="" style={paint} below={aisles}>
      <BrandLink
        {...props}
        hasInitial
        frame="size-10 rounded-(--premium-radius) bg-white text-gray-950"
        name="font-bold text-input sm:text-title sm:max-lg:sr-only"
        className="max-sm:flex-1 lg:max-w-64"
      />
      <a
        href={productsHref || "#premium-products"}
        className="hidden min-h-11 shrink-0 items-center gap-2 rounded-(--premium-radius) border border-current/30 px-3 font-semibold hover:bg-current/10 md:flex"
      >
        <LayoutGrid size={18} aria-hidden />
        Categorias
      </a>
      <HeaderSearch
        {...props}
        className="min-w-0 flex-1 max-sm:order-1 max-sm:basis-full"
        field="rounded-(--premium-radius) border-transparent bg-white text-gray-950"
      />
      <ContactLink contactUrl={contactUrl} className="hidden px-2 font-medium xl:flex">
        Ayuda
      </ContactLink>
      <CartButton {...props} className="border border-current/30 hover:bg-current/10" />
      <StoreMenu {...props} most={4} className="md:hidden" />
    </HeaderBar>
  );
}
