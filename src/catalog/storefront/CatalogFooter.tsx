/*
 * Closes a store's page with its links. The chat, the policies and the abuse report each appear
 * only if their address isn't empty, and the chat also needs `showContact`. The policies link is
 * the one with a handler: a plain click becomes a call to `onOpenPolicies`, while its `href` still
 * serves the clicks that are left to the browser.
 */
import type { MouseEvent } from "react";
import { productAddress } from "../../core/settings/deploymentSettings";
import { isPlainClick } from "../../ui/controls/plainClick";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";
import { storefrontAccentButtonStyle } from "./merchandising/accentButtonStyle";

interface CatalogFooterProps {
  contactUrl: string;
  contactLabel?: string;
  /**
   * False hides the chat link even when `contactUrl` is filled, which is how the page of a
   * restaurant uses it.
   */
  showContact?: boolean;
  abuseReportUrl?: string;
  /** The address of the store's policies. Empty for a store without them. */
  policiesUrl?: string;
  onOpenPolicies: () => void;
}

const LINK = "inline-flex min-h-11 items-center underline-offset-4 hover:underline";

export function CatalogFooter({
  contactUrl,
  contactLabel = "Contactar por WhatsApp",
  showContact = true,
  abuseReportUrl = "",
  policiesUrl = "",
  onOpenPolicies,
}: CatalogFooterProps) {
  const openPolicies = (click: MouseEvent) => {
    // A click that opens a new tab is left to the browser.
    if (!isPlainClick(click)) return;
    // Without this the browser would also load `policiesUrl`, and the page on which the callback
    // acts would be lost.
    click.preventDefault();
    onOpenPolicies();
  };
  return (
    <footer className="mt-12 flex flex-col items-center gap-2 border-line border-t pt-6 pb-[calc(1.5rem+env(safe-area-inset-bottom))] text-center text-small">
      {showContact && contactUrl && (
        <a
          href={contactUrl}
          target="_blank"
          rel="noopener noreferrer"
          style={storefrontAccentButtonStyle}
          className="mb-2 inline-flex min-h-12 w-full max-w-md items-center justify-center gap-2.5 rounded-control px-4 font-semibold text-input"
        >
          <WhatsAppLogoIcon size={22} />
          {contactLabel}
        </a>
      )}
      {policiesUrl && (
        <a href={policiesUrl} onClick={openPolicies} className={LINK}>
          Políticas de garantía y devolución
        </a>
      )}
      <span className="flex flex-wrap justify-center gap-x-6 text-muted">
        <a href={productAddress} target="_blank" rel="noopener" className={LINK}>
          Tecnología de Quorvi
        </a>
        {abuseReportUrl && (
          <a href={abuseReportUrl} className={LINK}>
            Reportar abuso
          </a>
        )}
      </span>
    </footer>
  );
}
