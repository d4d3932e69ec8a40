/*
 * Lays out brand, links, search, contact, cart and menu in one white bar and passes the storefront
 * props down to the parts. The middle row shows the store's pages or, if it has none, up to five
 * categories. That row and the menu share one breakpoint: below "lg" the row disappears and the
 * menu button takes over.
 */
import type { StorefrontHeaderProps } from "../storefrontProps";
import { BrandLink } from "./BrandLink";
import { CartButton } from "./CartButton";
import { ContactLink } from "./ContactLink";
import { HeaderBar } from "./HeaderBar";
import { CategoryButtons, HeaderLinks } from "./HeaderLinks";
import { HeaderSearch } from "./HeaderSearch";
import { StoreMenu } from "./StoreMenu";

/**
 * The safe centring falls back to the start when the entries overflow, so the first one stays
 * reachable. The hiding class here has to match the "lg:hidden" of StoreMenu.
 */
const LINKS = "sideways-row flex min-w-0 flex-1 justify-center-safe gap-1 max-lg:hidden";
const PILL = "rounded-full px-3.5 font-medium hover:bg-gray-100 aria-[current]:bg-gray-100";

/** The header of the style "standard", simple and familiar. */
export function StandardHeader(props: StorefrontHeaderProps) {
  const { restaurantMode, navigationLinks, contactUrl } = props;
  return (
    <HeaderBar {...props} className="bg-white/92 text-gray-950 shadow-sm backdrop-blur-md">
      <BrandLink
        {...props}
        hasInitial
        frame="size-10 rounded-(--premium-radius) bg-gray-950 text-white"
        name="font-bold text-input"
        caption={restaurantMode ? "Restaurante" : "Tienda online"}
        className="flex-1 lg:max-w-72 lg:flex-initial"
      />
      {navigationLinks.length > 0 ? (
        <HeaderLinks navigationLinks={navigationLinks} className={LINKS} link={PILL} />
      ) : (
        <CategoryButtons {...props} label="Categorías" most={5} className={LINKS} button={PILL} />
      )}
      <HeaderSearch {...props} folds="untilComputer" field="rounded-(--premium-radius) border-gray-300 bg-white" />
      <ContactLink contactUrl={contactUrl} className="hidden rounded-full px-3 font-medium hover:bg-gray-100 sm:flex">
        WhatsApp
      </ContactLink>
      <CartButton {...props} className="bg-(--premium-primary) text-(--premium-primary-contrast)" />
      <StoreMenu {...props} className="lg:hidden" />
    </HeaderBar>
  );
}
