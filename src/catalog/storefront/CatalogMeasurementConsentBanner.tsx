import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";

interface CatalogMeasurementConsentBannerProps {
  /** The buyer's answer. The banner is shown while it is "unset". */
  consent?: "accepted" | "declined" | "unset";
  onChange?: (consent: "accepted" | "declined") => void;
}

/** Asks whether the store's advertising tags may measure the visit. None is loaded until the buyer agrees. */
export function CatalogMeasurementConsentBanner({ consent = "unset", onChange }: CatalogMeasurementConsentBannerProps) {
  if (consent !== "unset") return null;
  return (
    <div
      role="dialog"
      aria-label="Preferencias de medición"
      className="fixed inset-x-3 bottom-[calc(0.75rem+env(safe-area-inset-bottom))] z-(--quorvi-layer-banner) mx-auto max-w-xl rounded-sheet border border-line bg-surface p-4"
    >
      <h2 className="font-semibold">Medición del catálogo</h2>
      <p className="mt-1 text-muted text-small">
        Esta tienda usa etiquetas publicitarias para medir visitas e interacciones. Quorvi no comparte los datos del
        formulario ni del pago con estas etiquetas.
      </p>
      <div className="mt-3 grid grid-cols-2 gap-2">
        <QuorviSecondaryButton onClick={() => onChange?.("declined")}>Solo necesario</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => onChange?.("accepted")}>Permitir medición</QuorviPrimaryButton>
      </div>
    </div>
  );
}
