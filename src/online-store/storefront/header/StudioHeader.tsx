/*
 * Draws a translucent bar with a round logo, the store's pages, a small search field, contact,
 * cart and menu. Most of its parts get the full storefront props, while the wording depends on
 * whether the store is a restaurant. The row of pages gives way to the menu below "lg".
 */
import { ShoppingBag } from "lucide-react";
import type { StorefrontHeaderProps } from "../storefrontProps";
import { BrandLink } from "./BrandLink";
import { CartSign } from "./CartButton";
import { ContactLink } from "./ContactLink";
import { HeaderBar } from "./HeaderBar";
import { HeaderLinks } from "./HeaderLinks";
import { HeaderSearch } from "./HeaderSearch";
import { StoreMenu } from "./StoreMenu";

/** The header of the style "studio-scheduling", calm and welcoming. */
export function StudioHeader(props: StorefrontHeaderProps) {
  // The mode chooses the search label and the name of the products link, for example "Ver
  // servicios" instead of the "Ver productos" that StoreMenu would use by itself. The search also
  // gets a short placeholder, because its field is only 10rem wide from "md" on.
  const { restaurantMode, contactUrl } = props;
  return (
    <HeaderBar {...props} mark="data-premium-studio-header" className="bg-white/85 text-gray-950 backdrop-blur-md">
      <BrandLink
        {...props}
        frame="size-11 rounded-full"
        name="font-(family-name:--premium-font-heading) text-input sm:text-title"
        className="flex-1 lg:max-w-72 lg:flex-initial"
      />
      <HeaderLinks
        {...props}
        className="sideways-row flex min-w-0 flex-1 justify-center-safe gap-7 max-lg:hidden"
        link="opacity-75 hover:opacity-100 aria-[current]:opacity-100"
      />
      <HeaderSearch
        {...props}
        label={restaurantMode ? "Buscar platos y bebidas" : "Buscar productos y servicios"}
        placeholder="Buscar"
        folds="untilTablet"
        className="md:w-40 md:shrink-0"
        field="rounded-full border-gray-200 bg-gray-50"
      />
      <ContactLink contactUrl={contactUrl} className="hidden px-2 font-medium sm:flex">
        Contactar
      </ContactLink>
      <CartSign
        {...props}
        icon={ShoppingBag}
        badge="bg-gray-950 text-white"
        className="rounded-full bg-(--premium-primary) text-(--premium-primary-contrast)"
      />
      <StoreMenu {...props} productsLabel={restaurantMode ? "Ver menú" : "Ver servicios"} className="lg:hidden" />
    </HeaderBar>
  );
}
