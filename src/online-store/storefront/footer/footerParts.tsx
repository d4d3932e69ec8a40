/*
 * Building blocks from which a storefront's footer is put together. FooterFrame is the outer
 * element and stacks its children in one column, while the other exports are the links and buttons
 * placed inside it. The warranty, abuse and social parts take the storefront's own footer props,
 * so a footer can hand its props straight on. Parts that depend on an optional address or list
 * render nothing without it, so callers need no checks of their own.
 */
import { MessageCircle } from "lucide-react";
import { type CSSProperties, type ReactNode, use } from "react";
import { SocialLinks } from "../../../catalog/storefront/SocialLinks";
import { productAddress } from "../../../core/settings/deploymentSettings";
import { FrameWidth } from "../FrameWidth";
import type { StorefrontFooterProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { PremiumWarrantyLink } from "./PremiumWarrantyLink";

interface FooterFrameProps {
  /** A data attribute that identifies this footer. */
  mark?: `data-premium-${string}-footer`;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/**
 * The mark becomes an attribute name: "data-premium-x-footer" yields data-premium-x-footer="true",
 * and without a mark no attribute is added. The caller's classes come after the padding that keeps
 * the content clear of a phone's home bar.
 */
export function FooterFrame({ mark, className = "", style, children }: FooterFrameProps) {
  return (
    <footer
      // Links to the footer lead here, as to any other section.
      id="builder-section-footer"
      {...(mark && { [mark]: "true" })}
      className={`pb-[env(safe-area-inset-bottom)] ${className}`}
      style={style}
    >
      <FrameWidth className="flex flex-col gap-8 py-10 sm:py-14">{children}</FrameWidth>
    </footer>
  );
}

const LINK = "inline-flex min-h-11 items-center underline-offset-4 hover:underline";

/** Links to all pages that the owner has put into the footer. */
export const FooterLinks = ({ navigationLinks }: { navigationLinks: readonly { label: string; href: string }[] }) =>
  navigationLinks.map(({ label, href }) => (
    <a key={`${href} ${label}`} href={href || "#premium-store-top"} className={LINK}>
      {label}
    </a>
  ));

export const WarrantyLink = ({ policiesUrl, onOpenPolicies }: StorefrontFooterProps) => (
  <PremiumWarrantyLink href={policiesUrl} onOpen={onOpenPolicies} className={LINK} />
);

export const PlatformLink = ({ children = "Tecnología de Quorvi" }: { children?: string }) => (
  <a href={productAddress} className={LINK}>
    {children}
  </a>
);

/**
 * An empty or undefined address is itself the result, and React renders nothing for either.
 */
export const AbuseLink = ({ abuseReportUrl }: StorefrontFooterProps) =>
  abuseReportUrl && (
    <a href={abuseReportUrl} target="_blank" rel="noopener noreferrer" className={LINK}>
      Reportar abuso
    </a>
  );

interface FooterContactProps {
  contactUrl: string;
  className: string;
  children: string;
}

export function FooterContact({ contactUrl, className, children }: FooterContactProps) {
  const { buttonStyleObject } = use(StoreLook);
  // A link with an empty href would reload the current page, so without an address there is no
  // button.
  if (!contactUrl) return null;
  return (
    <a
      href={contactUrl}
      target="_blank"
      rel="noopener noreferrer"
      className={`inline-flex min-h-12 items-center justify-center gap-2 px-5 font-semibold ${className}`}
      style={buttonStyleObject}
    >
      <MessageCircle size={20} strokeWidth={1.8} aria-hidden />
      {children}
    </a>
  );
}

/**
 * The comparison matters: a bare length of 0 would be printed by React as the text "0", while
 * false prints nothing.
 */
export const FooterSocial = ({ socialLinks }: Pick<StorefrontFooterProps, "socialLinks">) =>
  socialLinks.length > 0 && (
    <nav aria-label="Redes sociales" className="-mx-3 flex flex-wrap [&>a]:hover:bg-current/10">
      <SocialLinks links={socialLinks} />
    </nav>
  );
