/*
 * Renders a link that opens `href` in a new tab, where `noopener noreferrer` gives the opened page
 * neither a reference to this window nor a referrer.
 */
import { ExternalLink } from "lucide-react";

/** Shows the catalog as buyers see it, beside the application. */
export function OpenCatalogLink({ href, children }: { href: string; children: string }) {
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className="inline-flex min-h-11 items-center justify-center gap-2 rounded-control border border-line bg-surface px-4 py-2 font-semibold hover:border-ink"
    >
      <ExternalLink size={18} aria-hidden className="shrink-0" />
      {children}
    </a>
  );
}
