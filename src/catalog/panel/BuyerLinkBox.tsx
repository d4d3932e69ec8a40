import { Copy, Share2 } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import type { CatalogPanelProps } from "./catalogPanelProps";
import { describeCatalogStatus } from "./catalogStatus";
import { OpenCatalogLink } from "./OpenCatalogLink";

/** The catalog's link, what buyers find there right now, and all that can be done with it. */
export function BuyerLinkBox(props: CatalogPanelProps) {
  const { store, catalogUrl, copyText, shareCatalogLink } = props;
  return (
    <section aria-label="Enlace" className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
      <CatalogStatusLine {...props} />
      <p className="truncate rounded-control bg-surface-2 px-3 py-2.5 font-mono text-small" title={catalogUrl}>
        {catalogUrl}
      </p>
      <div className="grid grid-cols-2 gap-2 xl:grid-cols-3 min-[1600px]:grid-cols-7">
        <QuorviSecondaryButton icon={Copy} onClick={() => copyText(catalogUrl, "Link copiado")}>
          Copiar
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Share2} onClick={() => shareCatalogLink(store)}>
          Compartir
        </QuorviSecondaryButton>
        <OpenCatalogLink href={catalogUrl}>Abrir</OpenCatalogLink>
      </div>
    </section>
  );
}

function CatalogStatusLine({ store, publication, restaurantMode }: CatalogPanelProps) {
  const { tone, label, text } = describeCatalogStatus(store, publication, restaurantMode);
  return (
    <div role="status" className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <QuorviStatusBadge tone={tone} label={label} />
      <span className="text-muted text-small">{text}</span>
    </div>
  );
}
