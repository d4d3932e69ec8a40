/*
 * Draws a dark, centred footer that leads from an inviting line through the store's name to the
 * contact button, with links and small print below. The accent colour of the store's palette is
 * used for the inviting line, after pickReadable has compared it with the background. From the sm
 * width up, the lower part spreads into a row; below that it stacks in the centre.
 */
import { pickReadable } from "../sections/grounds";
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

/**
 * Serves both as the background and as the colour that the accent is checked against. Keeping it
 * in one constant prevents the two from drifting apart.
 */
const GROUND = "#17131a";

export function StudioFooter(props: StorefrontFooterProps) {
  const { brand, restaurantMode, contactUrl, navigationLinks, socialLinks, palette } = props;
  // Fallback for an empty brand.description. Of the texts written here, this is the only one that
  // depends on restaurantMode.
  const about = restaurantMode
    ? "Platos y bebidas presentados con claridad, cuidado y atención directa."
    : "Servicios y productos presentados con claridad, cuidado y atencion directa.";
  // The background is set by style and not by a class, so that it can use the same constant as
  // pickReadable. PlatformLink gets its text as children here, where the other footers leave it to
  // the default.
  return (
    <FooterFrame
      mark="data-premium-studio-footer"
      className="border-white/15 border-t text-white"
      style={{ backgroundColor: GROUND }}
    >
      <div className="flex flex-col items-center gap-4 text-center">
        <p className="text-small" style={{ color: pickReadable(GROUND, palette.accent) }}>
          Tu proxima experiencia empieza aqui
        </p>
        <p className="font-(family-name:--premium-font-heading) text-[2.25rem] leading-tight sm:text-[3rem]">
          {brand.name}
        </p>
        <p className="max-w-lg opacity-80">{brand.description || about}</p>
        <FooterContact contactUrl={contactUrl} className="bg-(--premium-primary) text-(--premium-primary-contrast)">
          Hablar con el equipo
        </FooterContact>
        <FooterSocial socialLinks={socialLinks} />
      </div>
      <div className="flex flex-wrap justify-between gap-x-10 border-white/15 border-t pt-4 max-sm:flex-col max-sm:items-center">
        <nav aria-label="Más de la tienda" className="flex flex-wrap gap-x-6 max-sm:justify-center">
          <FooterLinks navigationLinks={navigationLinks} />
        </nav>
        <p className="flex flex-wrap gap-x-6 text-small opacity-75 max-sm:justify-center">
          <WarrantyLink {...props} />
          <PlatformLink>Tecnologia de Quorvi</PlatformLink>
          <AbuseLink {...props} />
        </p>
      </div>
    </FooterFrame>
  );
}
