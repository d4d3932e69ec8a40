import { ChartColumn, Copy, LayoutGrid, QrCode, Share2, UploadCloud } from "lucide-react";
import { Suspense, useState } from "react";
import { catalogClient } from "../../core/backend/backendClients";
import { NewTabLink } from "../../ui/controls/NewTabLink";
import { QuorviButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { ProgressBar } from "../../ui/feedback/ProgressBar";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { CatalogPanelProps } from "./catalogPanelProps";
import { describeCatalogStatus } from "./catalogStatus";

const CatalogMetricsModal = lazyWindow(() => import("../metrics/CatalogMetricsModal"));
const CatalogViewEditor = lazyWindow(() => import("./CatalogViewEditor"));
const CatalogQrModal = lazyWindow(() => import("../qrPoster/CatalogQrModal"));

/** The catalog's link with its present state, and everything that can be done with it. */
export function BuyerLinkBox(props: CatalogPanelProps) {
  const { store, ownerUid, profileId, restaurantMode, catalogUrl, shell, copyText, shareCatalogLink } = props;
  const [openWindow, setOpenWindow] = useState<"metrics" | "view" | "qr">();
  const close = () => setOpenWindow(undefined);
  return (
    <section aria-label="Enlace" className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
      <CatalogStatusLine {...props} />
      <p className="truncate rounded-control bg-surface-2 px-3 py-2.5 font-mono text-small" title={catalogUrl}>
        {catalogUrl}
      </p>
      <div className="grid grid-cols-2 gap-2 *:px-2! xl:grid-cols-3 max-[1600px]:*:last:col-span-full min-[1600px]:grid-cols-7">
        <QuorviSecondaryButton icon={Copy} onClick={() => copyText(catalogUrl, "Link copiado")}>
          Copiar
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Share2} onClick={shareCatalogLink}>
          Compartir
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={ChartColumn} onClick={() => setOpenWindow("metrics")}>
          Consultar métricas
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={LayoutGrid} onClick={() => setOpenWindow("view")}>
          {restaurantMode ? "Organizar menú" : "Editar vista"}
        </QuorviSecondaryButton>
        <PublishButton {...props} />
        <QuorviSecondaryButton icon={QrCode} onClick={() => setOpenWindow("qr")}>
          Ver QR
        </QuorviSecondaryButton>
        <NewTabLink href={catalogUrl}>Abrir</NewTabLink>
      </div>
      <Suspense fallback={null}>
        {openWindow === "metrics" && (
          <CatalogMetricsModal
            isOpen
            client={catalogClient}
            ownerUid={ownerUid}
            storeId={store.id}
            profileId={profileId}
            onClose={close}
          />
        )}
        {openWindow === "view" && <CatalogViewEditor {...props} onClose={close} />}
        {openWindow === "qr" && (
          <CatalogQrModal
            store={store}
            restaurantMode={restaurantMode}
            catalogUrl={catalogUrl}
            persistSettings={props.persistQrSettings}
            onCopyError={() =>
              shell.showNotification("Este dispositivo no permite copiar imagenes al portapapeles.", "error")
            }
            onClose={close}
          />
        )}
      </Suspense>
    </section>
  );
}

function PublishButton({ store, restaurantMode, publication, shell }: CatalogPanelProps) {
  const { isPublishing, isOutdated } = publication;
  const isPublished = Boolean(store.catalogPublishedAt);
  const [outdated, current] = restaurantMode
    ? ["Menú por actualizar", "Publicar menú"]
    : ["Pendiente actualizar", "Publicar"];
  return (
    <QuorviButton
      // The button is only emphasized while there is something to publish.
      isMain={isOutdated || !isPublished}
      icon={UploadCloud}
      loading={isPublishing}
      onClick={shell.publishStoreCatalog}
      className={isOutdated ? "bg-bad" : ""}
    >
      {isOutdated && isPublished ? outdated : current}
    </QuorviButton>
  );
}

function CatalogStatusLine({ store, publication, restaurantMode }: CatalogPanelProps) {
  const { tone, label, text } = describeCatalogStatus(store, publication, restaurantMode);
  const { isPublishing, progress } = publication;
  return (
    <div className="flex flex-col gap-2">
      <div role="status" className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <QuorviStatusBadge tone={tone} label={label} />
        <span className="text-muted text-small">{text}</span>
      </div>
      {isPublishing && progress && (
        <ProgressBar label="Publicación" percent={progress.percent} className="h-1 rounded-full bg-surface-2" />
      )}
    </div>
  );
}
