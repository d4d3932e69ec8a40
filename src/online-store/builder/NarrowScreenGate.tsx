import { ExternalLink, Monitor } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { PreviewLink } from "./PreviewLink";
import { describeReadiness } from "./readiness";

interface NarrowScreenGateProps {
  /** How many things the store still needs before it can be published. */
  pendingCount: number;
  previewUrl: string;
  onClose: () => void;
}

/** Shown on phones: a page can't be designed there, but the owner can read what is still to do. */
export function NarrowScreenGate({ pendingCount, previewUrl, onClose }: NarrowScreenGateProps) {
  return (
    <main data-premium-builder-mobile-gate className="flex min-h-0 flex-1 overflow-y-auto p-4">
      <div className="m-auto flex w-full max-w-md flex-col items-center gap-4 text-center">
        <Monitor size={40} strokeWidth={1.7} aria-hidden className="text-muted" />
        <h1 className="font-semibold text-title">El disenador profesional se usa desde computador</h1>
        <p className="text-muted">
          Desde movil puedes revisar el estado y abrir la vista previa, pero el canvas, capas e inspector requieren una
          pantalla amplia para evitar una experiencia verde o incomoda.
        </p>
        {/* Somebody who has zoomed in the browser has as little room as on a tablet. */}
        <p className="hidden pointer-fine:block">
          ¿Estás en un computador? Agranda la ventana, o reduce el zoom del navegador con Ctrl y la tecla «−».
        </p>
        <section className="w-full rounded-card border border-line bg-surface p-4">
          <h2 className="text-muted text-small">Estado de publicacion</h2>
          <p className="font-semibold">{describeReadiness(pendingCount)}</p>
        </section>
        <div className="flex w-full flex-col gap-2">
          {previewUrl && (
            <PreviewLink url={previewUrl} className="min-h-11 border border-line bg-surface">
              Vista previa
              <ExternalLink size={16} aria-hidden />
            </PreviewLink>
          )}
          <QuorviSecondaryButton onClick={onClose}>Volver a administracion</QuorviSecondaryButton>
        </div>
      </div>
    </main>
  );
}
