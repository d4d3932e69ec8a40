import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";

interface PortalWarningProps {
  secondsLeft: number;
  onAcknowledge: () => void;
}

/**
 * Covers the portal with a note that one has to sign in there first. Until then its pages are empty without saying why.
 */
export function PortalWarning({ secondsLeft, onAcknowledge }: PortalWarningProps) {
  return (
    <div className="absolute inset-0 grid place-items-center bg-shade p-4">
      <section
        role="alertdialog"
        aria-label="Antes de usar 99Envios"
        className="grid w-full max-w-md gap-4 rounded-sheet bg-surface p-4"
      >
        <h2 className="font-semibold text-title">Antes de usar 99Envios</h2>
        <p>
          Si no ves informacion en 99Envios, o aparece el mensaje "No se encuentra el Tocken", inicia sesion primero con
          el boton ubicado en la parte superior izquierda.
        </p>
        <QuorviPrimaryButton onClick={onAcknowledge} disabled={secondsLeft > 0}>
          {secondsLeft > 0 ? `Entendido (${secondsLeft})` : "Entendido"}
        </QuorviPrimaryButton>
      </section>
    </div>
  );
}
