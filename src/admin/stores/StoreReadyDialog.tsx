/*
 * Shows a modal that tells where to report problems and what to include, with a link that opens a
 * new mail. It keeps no state: the parent decides through isOpen whether it shows, and closes it
 * when onClose is called.
 */
import { Mail } from "lucide-react";
import { supportEmail } from "../../core/settings/deploymentSettings";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";

/** Tells the owner of a new store where to get help. */
export function StoreReadyDialog({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  // The same supportEmail feeds the visible text and the mailto link, so they can't differ. The
  // link's subject is percent-encoded, with %20 for a space; a new wording has to be encoded too.
  return (
    <QuorviModal isOpen={isOpen} onClose={onClose} title="Tu tienda está lista" maxWidth="sm:max-w-md">
      <div className="flex flex-col gap-3">
        <h3 className="font-semibold">Estamos para ayudarte</h3>
        <p>
          Puedes enviarnos cualquier bug, falla o comentario a <span className="font-semibold">{supportEmail}</span>.
          Estaremos encantados de revisarlo y responderte lo antes posible.
        </p>
        <p className="text-muted">
          Incluye las pruebas pertinentes, como capturas o video, los pasos para reproducir el problema y el dispositivo
          donde ocurrió.
        </p>
        <div className="mt-2 grid grid-cols-2 gap-2">
          <a
            href={`mailto:${supportEmail}?subject=Ayuda%20con%20Quorvi`}
            className="inline-flex min-h-11 items-center justify-center gap-2 rounded-control border border-line font-semibold hover:border-ink"
          >
            <Mail size={18} aria-hidden />
            Escribir correo
          </a>
          <QuorviPrimaryButton onClick={onClose}>Entendido</QuorviPrimaryButton>
        </div>
      </div>
    </QuorviModal>
  );
}
