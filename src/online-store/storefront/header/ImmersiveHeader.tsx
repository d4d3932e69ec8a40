/*
 * Lays out a bar painted in the palette's secondary colour. Its middle holds the page links or, in
 * a store that has none, up to five categories, so the space isn't left empty. On narrower screens
 * that middle part is hidden and the menu button appears instead. Search, contact link and cart
 * icon follow after it.
 */
import { ShoppingCart } from "lucide-react";
import { paintBar } from "../FrameWidth";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { BrandLink } from "./BrandLink";
import { CartSign } from "./CartButton";
import { ContactLink } from "./ContactLink";
import { HeaderBar } from "./HeaderBar";
import { CategoryButtons, HeaderLinks } from "./HeaderLinks";
import { HeaderSearch } from "./HeaderSearch";
import { StoreMenu } from "./StoreMenu";

/**
 * Used for whichever of the two rows is shown, so the bar keeps its layout. It is hidden below
 * "lg", just where the menu's "lg:hidden" ends.
 */
const LINKS = "sideways-row flex min-w-0 flex-1 justify-center-safe gap-7 max-lg:hidden";
/**
 * Dims the text by opacity instead of naming a colour, because the bar's colour is the owner's
 * choice and its text colour has to suit it.
 */
const LINK = "font-medium opacity-80 hover:opacity-100 aria-[current]:opacity-100";

/** The header of the style "immersive-commerce", as dark as the background of its pictures. */
export function ImmersiveHeader(props: StorefrontHeaderProps) {
  const { navigationLinks, contactUrl, palette } = props;
  // The cart icon has a white ground and dark text of its own, so it doesn't depend on the bar's
  // colour.
  return (
    <HeaderBar {...props} mark="data-premium-immersive-header" className="" style={paintBar(palette.secondary)}>
      <BrandLink
        {...props}
        hasInitial
        frame="size-10 rounded-full bg-current/10"
        name="font-bold text-input tracking-tight sm:text-title"
        className="flex-1 lg:max-w-72 lg:flex-initial"
      />
      {navigationLinks.length > 0 ? (
        <HeaderLinks navigationLinks={navigationLinks} className={LINKS} link={LINK} />
      ) : (
        <CategoryButtons {...props} label="Categorías" most={5} className={LINKS} button={LINK} />
      )}
      <HeaderSearch {...props} folds="untilComputer" field="rounded-full border-transparent bg-white" />
      <ContactLink contactUrl={contactUrl} className="hidden px-2 font-medium sm:flex">
        Contacto
      </ContactLink>
      <CartSign
        {...props}
        icon={ShoppingCart}
        badge="bg-(--premium-accent)"
        className="rounded-(--premium-radius) bg-white text-gray-950"
      />
      <StoreMenu {...props} className="lg:hidden" />
    </HeaderBar>
  );
}
