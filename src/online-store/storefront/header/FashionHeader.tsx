/*
 * Lays out a white, translucent bar with brand, page links, search, cart icon and menu, and a row
 * of categories below it. The same props are spread into each part, which picks what it needs.
 * From the "lg" width on, the page links stand in the bar, and below that width the menu takes
 * over, so the two hiding classes have to change together.
 */
import { ShoppingBag } from "lucide-react";
import { FrameWidth } from "../FrameWidth";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { BrandLink } from "./BrandLink";
import { CartSign } from "./CartButton";
import { HeaderBar } from "./HeaderBar";
import { CategoryButtons, HeaderLinks } from "./HeaderLinks";
import { HeaderSearch } from "./HeaderSearch";
import { StoreMenu } from "./StoreMenu";

/**
 * Shared by the page links and the category buttons. Only page links set aria-current, so the
 * lasting underline applies to them alone.
 */
const CAPITALS = "text-caption uppercase tracking-[0.14em] underline-offset-8 hover:underline aria-[current]:underline";

/** The header of the style "fashion-commerce": mostly white, so that the pictures stand out. */
export function FashionHeader(props: StorefrontHeaderProps) {
  const { restaurantMode, categories } = props;
  // Without categories this is false, and React then renders no row and no stray border below the
  // bar.
  const collections = categories.length > 0 && (
    <div className="border-gray-200 border-b bg-white text-gray-950">
      <FrameWidth>
        <CategoryButtons
          {...props}
          label={restaurantMode ? "Categorías del menú" : "Colecciones"}
          className="sideways-row flex gap-6 lg:justify-center"
          button={CAPITALS}
        />
      </FrameWidth>
    </div>
  );
  // Each part's own settings stand after the spread props, because the later value wins when both
  // name the same prop.
  return (
    <HeaderBar
      {...props}
      mark="data-premium-fashion-header"
      className="border-gray-200 border-b bg-white/92 text-gray-950 backdrop-blur-md"
      below={collections}
    >
      <BrandLink
        {...props}
        frame="size-10"
        name="font-(family-name:--premium-font-heading) text-input uppercase tracking-[0.16em] sm:text-title"
        className="flex-1 lg:max-w-72 lg:flex-initial"
      />
      <HeaderLinks
        {...props}
        className="sideways-row flex min-w-0 flex-1 justify-center-safe gap-7 max-lg:hidden"
        link={CAPITALS}
      />
      <HeaderSearch
        {...props}
        placeholder="Buscar"
        folds="untilTablet"
        className="md:w-44 md:shrink-0"
        field="rounded-none border-transparent border-b-gray-300! bg-transparent"
      />
      <CartSign {...props} icon={ShoppingBag} badge="bg-gray-950 text-white" />
      <StoreMenu {...props} className="lg:hidden" />
    </HeaderBar>
  );
}
