/*
 * Lays out a bar in the palette's primary colour with a slim white row above it. The first four
 * page links move with the width of the screen: from "xl" on they are in the bar, from "md" up to
 * there in the white row, and on phones in the menu. On phones the search takes a second row in
 * the bar. The slim row is passed as "above", so it scrolls away while the bar can stay.
 */
import { FrameWidth, paintBar } from "../FrameWidth";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { BrandLink } from "./BrandLink";
import { CartButton } from "./CartButton";
import { ContactLink } from "./ContactLink";
import { HeaderBar } from "./HeaderBar";
import { HeaderLinks } from "./HeaderLinks";
import { HeaderSearch } from "./HeaderSearch";
import { StoreMenu } from "./StoreMenu";

/** The header of the style "institutional-commerce": the brand's colour, its name and a way to get help. */
export function InstitutionalHeader(props: StorefrontHeaderProps) {
  const { brand, restaurantMode, contactUrl, palette } = props;
  // Links and slogan share one place: the links hide from "xl" on, just where the slogan appears.
  // Changing one width without the other would show both or neither.
  const house = (
    <div className="border-gray-200 border-b bg-white text-gray-950 text-small max-md:hidden">
      <FrameWidth className="flex min-h-9 items-center gap-6">
        {/* On wider screens these links stand in the bar below. */}
        <HeaderLinks {...props} most={4} className="flex gap-5 xl:hidden" link="hover:underline" />
        <p className="min-w-0 truncate max-xl:hidden">{brand.slogan}</p>
        <p className="ml-auto shrink-0 font-semibold">{restaurantMode ? "Restaurante" : "Tienda online"}</p>
      </FrameWidth>
    </div>
  );
  // hasSearchRow lets the bar wrap on phones. The search's "order-1" and "basis-full" rely on
  // that: they move it behind the other parts and give it the full width. The menu gets the same
  // limit of 4 as the two link rows, so that it can reckon with the same number of visible links.
  return (
    <HeaderBar
      {...props}
      mark="data-premium-institutional-header"
      hasSearchRow
      className=""
      style={paintBar(palette.primary)}
      above={house}
    >
      <BrandLink
        {...props}
        hasInitial
        frame="size-11 rounded-full bg-white text-(--premium-primary)"
        name="font-bold text-input sm:text-title"
        className="flex-1 xl:max-w-72 xl:flex-initial"
      />
      <HeaderLinks
        {...props}
        most={4}
        className="sideways-row flex min-w-0 flex-1 justify-center-safe gap-5 max-xl:hidden"
        link="font-medium underline-offset-8 hover:underline aria-[current]:underline"
      />
      <HeaderSearch
        {...props}
        className="max-sm:order-1 max-sm:basis-full sm:w-60 sm:shrink-0"
        field="rounded-(--premium-radius) border-transparent bg-white text-gray-950"
      />
      <ContactLink contactUrl={contactUrl} className="hidden px-2 font-medium lg:flex">
        Ayuda
      </ContactLink>
      <CartButton {...props} className="bg-white text-gray-950" />
      <StoreMenu {...props} most={4} className="xl:hidden" />
    </HeaderBar>
  );
}
