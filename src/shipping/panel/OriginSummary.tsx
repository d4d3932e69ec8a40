/*
 * Shows where the parcel leaves from, or warns that the warehouse isn't set up yet. The
 * completeness check decides the texts, the colours and the button's label together, and the form
 * of the quote uses the same check to decide whether its warehouse fields must open.
 */
import { Warehouse } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { Envios99QuoteForm } from "../quotes/quoteForm";
import { joinPlace } from "../quotes/values";

interface OriginSummaryProps {
  form: Envios99QuoteForm;
  /** Missing for people who may not change the origin. */
  onEdit?: () => void;
}

/**
 * Street address, city name and city code must all be filled; an empty text counts as missing. The
 * department and the label aren't needed, since they only serve for display.
 */
export function isOriginComplete({ origenAddress, origenNombre, origenCodigo }: Envios99QuoteForm): boolean {
  return [origenAddress, origenNombre, origenCodigo].every(Boolean);
}

export function OriginSummary({ form, onEdit }: OriginSummaryProps) {
  const isComplete = isOriginComplete(form);
  // A complete origin gives, for example, "Calle 10 # 5-20 · DANE 05001000" as its second line. An
  // incomplete one tells people who can edit why it is needed, and the others whom to ask.
  const [place, address] = isComplete
    ? [
        form.origenLabel || joinPlace(form.origenNombre, form.origenDepartamento),
        `${form.origenAddress} · DANE ${form.origenCodigo}`,
      ]
    : [
        "Falta configurar direccion de bodega",
        onEdit
          ? "Quorvi necesita el origen guardado para cotizar con 99Envios."
          : "Solicita a un administrador completar la Direccion de Bodega.",
      ];
  return (
    <div
      className={`flex items-center gap-3 rounded-card border px-3 py-2 ${isComplete ? "border-line" : "border-warn bg-warn-ground"}`}
    >
      <Warehouse
        size={20}
        strokeWidth={1.8}
        aria-hidden
        className={`shrink-0 ${isComplete ? "text-muted" : "text-warn"}`}
      />
      <div className="min-w-0 flex-1">
        <p className="text-muted text-small">Origen de bodega</p>
        <p className="font-medium">{place}</p>
        <p className="text-muted text-small">{address}</p>
      </div>
      {onEdit && <QuorviSecondaryButton onClick={onEdit}>{isComplete ? "Editar" : "Completar"}</QuorviSecondaryButton>}
    </div>
  );
}
