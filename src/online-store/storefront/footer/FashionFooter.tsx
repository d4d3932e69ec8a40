/*
 * Draws a black footer with wide-spaced capitals: the seller's block, a column to explore the
 * store, one with information, and a closing line with the store's name. Unlike the other footers,
 * it uses termsHref, for a link about exchanges or deliveries, and draws its contact link itself
 * as underlined text. Its colours are fixed, so the store's palette doesn't change them.
 */
import type { ReactNode } from "react";
import type { StorefrontFooterProps } from "../storefrontProps";
import { AbuseLink, FooterFrame, FooterLinks, FooterSocial, PlatformLink, WarrantyLink } from "./footerParts";

export function FashionFooter(props: StorefrontFooterProps) {
  const { brand, restaurantMode, contactUrl, navigationLinks, socialLinks, termsHref } = props;
  // Stands in for an empty brand.description, in the wording for a restaurant or a shop.
  const about = restaurantMode
    ? "Un restaurante con menú actualizado y una experiencia clara para pedir."
    : "Una tienda conectada con su inventario y preparada para comprar con claridad.";
  // Because the contact link is drawn here and not by FooterContact, it needs its own check for an
  // empty contactUrl. It opens in a new tab, and noopener keeps that page from reaching this one
  // through window.opener. The terms link is wrapped in a list of one so that FooterLinks draws it
  // like the links of the other column; without termsHref it is left out.
  return (
    <FooterFrame mark="data-premium-fashion-footer" className="border-white/15 border-t bg-black text-white">
      <div className="grid grid-cols-2 gap-x-6 gap-y-10 md:grid-cols-[2fr_1fr_1fr]">
        <div className="col-span-2 flex flex-col items-start gap-4 md:col-span-1">
          <p className="font-(family-name:--premium-font-heading) text-amount uppercase tracking-[0.16em]">
            {brand.name}
          </p>
          <p className="max-w-md opacity-75">{brand.description || about}</p>
          {contactUrl && (
            <a
              href={contactUrl}
              target="_blank"
              rel="noopener noreferrer"
              className="inline-flex min-h-11 items-center underline underline-offset-8"
            >
              {restaurantMode ? "Contactar restaurante" : "Contactar tienda"}
            </a>
          )}
          <FooterSocial socialLinks={socialLinks} />
        </div>
        <Column title="Explorar">
          <FooterLinks navigationLinks={navigationLinks} />
        </Column>
        <Column title="Informacion">
          {termsHref && (
            <FooterLinks
              navigationLinks={[
                { label: restaurantMode ? "Domicilios y pedidos" : "Cambios y entregas", href: termsHref },
              ]}
            />
          )}
          <WarrantyLink {...props} />
          <AbuseLink {...props} />
        </Column>
      </div>
      <p className="flex flex-wrap items-center justify-between gap-x-6 border-white/20 border-t pt-4 text-small opacity-75">
        {restaurantMode ? "Restaurante" : "Tienda online"} de {brand.name}
        <PlatformLink />
      </p>
    </FooterFrame>
  );
}

/**
 * The title is a plain paragraph, so these columns add no headings to the page's outline. It is
 * drawn whatever the children come to.
 */
function Column({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="flex min-w-0 flex-col items-start">
      <p className="flex min-h-11 items-center text-caption uppercase tracking-[0.16em] opacity-75">{title}</p>
      {children}
    </div>
  );
}
