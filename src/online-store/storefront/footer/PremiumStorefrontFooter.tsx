import type { StorefrontFooterProps } from "../storefrontProps";

/** Who sells here, and where else to go. */
export function PremiumStorefrontFooter({ brand, navigationLinks, abuseReportUrl }: StorefrontFooterProps) {
  return (
    <footer className="flex flex-wrap gap-4 p-4">
      <p className="font-bold">{brand.name}</p>
      {navigationLinks.map(({ id, label, href }) => (
        <a key={id} href={href}>
          {label}
        </a>
      ))}
      {abuseReportUrl && <a href={abuseReportUrl}>Reportar abuso</a>}
    </footer>
  );
}
