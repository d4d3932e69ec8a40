/*
 * Lays out a bar in the palette's secondary colour with a wide search field as its centre, and a
 * white row below it. That row lists the categories, or the page links in a store without
 * categories. The menu button carries no hiding class here, because pages have no place of their
 * own in the header once categories fill the row.
 */
import { FrameWidth, paintBar } from "../FrameWidth";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { BrandLink } from "./BrandLink";
import { CartButton } from "./CartButton";
import { ContactLink } from "./ContactLink";
import { HeaderBar } from "./HeaderBar";
import { CategoryButtons, HeaderLinks } from "./HeaderLinks";
import { HeaderSearch } from "./HeaderSearch";
import { StoreMenu } from "./StoreMenu";

/**
 * The negative margin cancels the "px-3" of the first entry, so its text lines up with the frame
 * while its clickable area reaches further out. The two values have to stay equal.
 */
const ROW = "sideways-row -mx-3 flex";
const ENTRY = "px-3 font-medium text-small hover:underline";

/**
 * The header of the style "modern-commerce", like that of a large store whose visitors know what they are looking for.
 */
export function ModernHeader(props: StorefrontHeaderProps) {
  const { brand, restaurantMode, categories, contactUrl, palette } = props;
  // Both branches use the same classes for row and entries, so the row looks alike whichever list
  // fills it.
  const below = (
    <div className="border-gray-200 border-b bg-white text-gray-950">
      <FrameWidth>
        {categories.length > 0 ? (
          <CategoryButtons {...props} label="Categorías" className={ROW} button={ENTRY} />
        ) : (
          <HeaderLinks {...props} className={ROW} link={ENTRY} />
        )}
      </FrameWidth>
    </div>
  );
  // On phones hasSearchRow lets the bar wrap, and the search moves to a full row of its own below
  // brand, contact and cart.
  return (
    <HeaderBar {...props} hasSearchRow className="" style={paintBar(palette.secondary)} below={below}>
      <BrandLink
        {...props}
        hasInitial
        frame="size-10 rounded-(--premium-radius) bg-white text-gray-950"
        name="font-extrabold text-input tracking-tight sm:text-title"
        className="max-sm:flex-1 sm:max-w-64 lg:max-w-96"
      />
      <HeaderSearch
        {...props}
        placeholder={restaurantMode ? `Buscar en el menú de ${brand.name}` : `Buscar productos en ${brand.name}`}
        className="min-w-0 flex-1 max-sm:order-1 max-sm:basis-full"
        field="rounded-(--premium-radius) border-transparent bg-white text-gray-950"
      />
      <ContactLink contactUrl={contactUrl} className="hidden px-2 font-medium md:flex">
        Ayuda
      </ContactLink>
      <CartButton {...props} className="hover:bg-current/10" />
      <StoreMenu {...props} />
    </HeaderBar>
  );
}
