import { Package, Wrench } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";

interface CatalogUnavailableScreenProps {
  message?: string;
  /** What the buyer can do about it. */
  advice?: string;
  /** Tries again. Given for a catalog that may be available the next time. */
  onRetry?: () => void;
  /** The address of the store's catalog. Given where only its online store is closed. */
  catalogUrl?: string;
}

/** Replaces a catalog that can't be shown. */
export function CatalogUnavailableScreen({
  message = "Catalogo no disponible.",
  advice,
  onRetry,
  catalogUrl,
}: CatalogUnavailableScreenProps) {
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-4 bg-[#ffffff] p-6 text-center">
      <div className="max-w-md text-muted">
        <p className="font-bold">{message}</p>
        {advice && <p>{advice}</p>}
      </div>
      {onRetry && <QuorviSecondaryButton onClick={onRetry}>Reintentar</QuorviSecondaryButton>}
      {catalogUrl && (
        <a
          href={catalogUrl}
          className="inline-flex min-h-11 items-center rounded-control border border-line px-4 font-semibold hover:border-ink"
        >
          Ver el catálogo
        </a>
      )}
    </main>
  );
}

interface CatalogPausedScreenProps {
  /** The address of the store's chat. Empty for a store without one. */
  contactUrl: string;
  /** Opens the buyer's orders. Undefined where the store has none to show. */
  onOpenOrderTracking?: () => void;
}

/** Replaces a catalog that its store has closed for a while. */
export function CatalogPausedScreen({ contactUrl, onOpenOrderTracking }: CatalogPausedScreenProps) {
  return (
    <main
      aria-live="polite"
      className="flex min-h-dvh flex-col items-center justify-center gap-2 bg-[#ffffff] p-6 text-center"
    >
      <span className="mb-2 grid size-16 place-items-center rounded-full bg-surface-2 text-muted">
        <Wrench size={26} strokeWidth={1.7} aria-hidden />
      </span>
      <p className="text-small text-muted">Pausa temporal</p>
      <h1 className="font-semibold text-title">Catálogo en mantenimiento</h1>
      <p className="text-muted">Pronto lo volveremos a publicar.</p>
      <div className="mt-4 flex flex-col items-center gap-2 empty:hidden">
        {onOpenOrderTracking && (
          <QuorviSecondaryButton icon={Package} onClick={onOpenOrderTracking}>
            Consulta el estado de tu pedido
          </QuorviSecondaryButton>
        )}
        {contactUrl && (
          <a
            href={contactUrl}
            target="_blank"
            rel="noopener noreferrer"
            className="inline-flex min-h-11 items-center gap-2 px-3 font-medium underline-offset-4 hover:underline"
          >
            <WhatsAppLogoIcon size={20} />
            Escribir a la tienda
          </a>
        )}
      </div>
    </main>
  );
}
