/*
 * Draws a footer of three columns on the store's secondary colour: who sells here, links to the
 * store's pages, and support. The component takes the texts and addresses from its props and
 * leaves the links themselves to the shared footer parts, while Column gives the two link columns
 * the same heading and spacing. Below the md width the seller's block spans the full row and the
 * link columns share the next one.
 */
import { Info, LifeBuoy, type LucideIcon, Store } from "lucide-react";
import type { ReactNode } from "react";
import { paintBar } from "../FrameWidth";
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

/** The footer of the styles "modern-commerce", "structured-commerce" and "institutional-commerce". */
export function CommerceFooter(props: StorefrontFooterProps) {
  const { brand, restaurantMode, contactUrl, navigationLinks, socialLinks, palette } = props;
  // Used only when the store has no description of its own; an empty string counts as none.
  const about = restaurantMode
    ? "Restaurante en línea creado para pedir con claridad, confianza y atención directa."
    : "Tienda online creada para comprar con claridad, confianza y atencion directa.";
  // Borders and tints are mixed from the current text colour instead of a fixed one, so they
  // follow whatever colour the text has on the palette's bar.
  return (
    <FooterFrame className="border-current/15 border-t" style={paintBar(palette.secondary)}>
      <div className="grid grid-cols-2 gap-x-6 gap-y-8 md:grid-cols-[2fr_1fr_1fr]">
        <div className="col-span-2 flex flex-col items-start gap-4 md:col-span-1">
          <p className="flex items-center gap-3 font-bold text-title">
            <span className="grid size-11 shrink-0 place-items-center rounded-(--premium-radius) bg-current/10">
              <Store size={22} strokeWidth={1.8} aria-hidden />
            </span>
            {brand.name}
          </p>
          <p className="max-w-md opacity-80">{brand.description || about}</p>
          <FooterContact contactUrl={contactUrl} className="border border-current/40 hover:bg-current/10 max-sm:w-full">
            {restaurantMode ? "Contactar restaurante" : "Contactar tienda"}
          </FooterContact>
          <FooterSocial socialLinks={socialLinks} />
        </div>
        <Column title="Informacion" icon={Info}>
          <FooterLinks navigationLinks={navigationLinks} />
          <WarrantyLink {...props} />
        </Column>
        <Column title="Soporte" icon={LifeBuoy}>
          <PlatformLink />
          <WarrantyLink {...props} />
          <AbuseLink {...props} />
        </Column>
      </div>
    </FooterFrame>
  );
}

/**
 * The icon is passed as a component, not as a drawn element, so that Column decides its size and
 * hides it from screen readers.
 */
interface ColumnProps {
  title: string;
  icon: LucideIcon;
  children: ReactNode;
}

/**
 * The icon is renamed with a capital because JSX takes a lowercase tag for an HTML element.
 */
function Column({ title, icon: Icon, children }: ColumnProps) {
  return (
    <div className="flex min-w-0 flex-col items-start">
      <h2 className="flex min-h-11 items-center gap-2 font-bold">
        <Icon size={18} aria-hidden />
        {title}
      </h2>
      {children}
    </div>
  );
}
