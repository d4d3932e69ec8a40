/*
 * Draws a nearly black footer led by the store's name in very large type, with the contact button
 * in white beside it. A thin line separates this from a row holding the store's links, its social
 * networks and the small print. The component only arranges: links and their addresses are handled
 * by the shared footer parts, and the colours are fixed instead of taken from the palette.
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

export function ImmersiveFooter(props: StorefrontFooterProps) {
  const { brand, restaurantMode, contactUrl, navigationLinks, socialLinks } = props;
  // Shown when brand.description is empty, so the large name has a sentence below it in either
  // case.
  const about = restaurantMode
    ? "Platos y bebidas presentados con claridad, una experiencia estable y atención directa del restaurante."
    : "Productos presentados con claridad, una experiencia estable y atencion directa de la tienda.";
  // Both rows wrap, so on narrow screens the blocks go below each other; the contact button then
  // takes the full width. The label on the nav tells screen readers which navigation this is.
  return (
    <FooterFrame mark="data-premium-immersive-footer" className="border-white/15 border-t bg-[#101113] text-white">
      <div className="flex flex-wrap items-end justify-between gap-6">
        <div className="max-w-xl">
          <p className="text-caption uppercase tracking-[0.16em] opacity-70">
            {restaurantMode ? "Restaurante premium" : "Tienda online premium"}
          </p>
          <p className="mt-2 font-extrabold text-[2.25rem] leading-tight sm:text-[3rem]">{brand.name}</p>
          <p className="mt-3 opacity-80">{brand.description || about}</p>
        </div>
        <FooterContact contactUrl={contactUrl} className="bg-white text-gray-950 max-sm:w-full">
          {restaurantMode ? "Hablar con el restaurante" : "Hablar con la tienda"}
        </FooterContact>
      </div>
      <div className="flex flex-wrap justify-between gap-x-10 border-white/20 border-t pt-4">
        <nav aria-label="Más de la tienda" className="flex flex-wrap gap-x-6 font-medium">
          <FooterLinks navigationLinks={navigationLinks} />
        </nav>
        <FooterSocial socialLinks={socialLinks} />
        <p className="flex flex-wrap gap-x-6 text-small opacity-75">
          <WarrantyLink {...props} />
          <PlatformLink />
          <AbuseLink {...props} />
        </p>
      </div>
    </FooterFrame>
  );
}
