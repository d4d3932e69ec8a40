/*
 * Draws the plain white footer of the standard style: name and description beside a contact
 * button, then the store's links, then a line of small print. The contact button takes its colours
 * from the theme's CSS variables, while the rest keeps fixed greys.
 */
import type { StorefrontFooterProps } from "../storefrontProps";
import {
  AbuseLink,
  FooterContact,
  FooterFrame,
  FooterLinks,
  FooterSocial,
  PlatformLink,
  WarrantyLink,
} from "./footerParts";

export function StandardFooter(props: StorefrontFooterProps) {
  const { brand, restaurantMode, contactUrl, navigationLinks, socialLinks } = props;
  // Replaces an empty brand.description only; a text from the owner comes first.
  const about = restaurantMode
    ? "Restaurante en línea creado con Quorvi Business Manager."
    : "Tienda online creada con Quorvi Business Manager.";
  // The nav has empty:hidden, so it takes no room when a store has no links. That works only while
  // nothing else is put inside it.
  return (
    <FooterFrame className="border-gray-200 border-t bg-white text-gray-950">
      <div className="flex flex-wrap items-start justify-between gap-6">
        <div className="max-w-md">
          <p className="font-bold text-title">{brand.name}</p>
          <p className="mt-1 opacity-75">{brand.description || about}</p>
          <FooterSocial socialLinks={socialLinks} />
        </div>
        <FooterContact
          contactUrl={contactUrl}
          className="bg-(--premium-primary) text-(--premium-primary-contrast) max-sm:w-full"
        >
          {restaurantMode ? "Contactar restaurante" : "Contactar tienda"}
        </FooterContact>
      </div>
      <nav aria-label="Más de la tienda" className="flex flex-wrap gap-x-6 font-medium empty:hidden">
        <FooterLinks navigationLinks={navigationLinks} />
      </nav>
      <p className="flex flex-wrap gap-x-6 border-gray-200 border-t pt-4 text-small opacity-75">
        <PlatformLink />
        <WarrantyLink {...props} />
        <AbuseLink {...props} />
      </p>
    </FooterFrame>
  );
}
