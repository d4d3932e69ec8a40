/*
 * Renders what is stored in the `shipment` record: a note with its status, carrier and price,
 * followed by at most one note about the guide. That second note is chosen in a fixed order, a
 * pending confirmation before a failure, so the two never appear together.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import { formatMoney } from "../../../core/rules/money";
import { firstText } from "../../../core/rules/text";
import { getQuoteCarrierBrand } from "../../carrierBrands";
import { describeProviderCheck } from "../../guides/providerCheck";
import { getEnvios99GuideFailure, manualCancelMessage } from "../guideState";
import { PanelNote } from "../PanelParts";

interface SavedShipmentProps {
  shipment: Fields;
  /**
   * An empty text leaves out the line with the guide.
   */
  guideReference: string;
}

/** Shows what the order already knows about its parcel, and what went wrong with its guide. */
export function SavedShipment({ shipment, guideReference }: SavedShipmentProps) {
  const { statusLabel, status, estimatedPrice, cancelManualRequired } = shipment;
  // Only a missing brand or label gives the fallback. An empty label would be shown as it is,
  // because `??` doesn't replace it.
  const carrier = getQuoteCarrierBrand(shipment)?.label ?? "Sin transportadora";
  return (
    <>
      <PanelNote title="Envio guardado en pedido">
        <p className="tabular-nums">
          {firstText(statusLabel, status, "Estado pendiente")} - {carrier} - {formatMoney(estimatedPrice)}
        </p>
        {guideReference && <p className="tabular-nums">Guia 99Envios: {guideReference}</p>}
        {Boolean(cancelManualRequired) && <p>{manualCancelMessage}</p>}
      </PanelNote>
      <GuideFailureNote shipment={shipment} />
    </>
  );
}

function GuideFailureNote({ shipment }: { shipment: Fields }) {
  // Has to come before the failure below: a record with both then shows only this warning, and not
  // the hint that belongs to the failure.
  if (shipment.requiresProviderCheck) {
    // The guide may exist in spite of the failure, and a second one would have to be paid too.
    return (
      <PanelNote tone="warning" title="Guía pendiente de confirmación">
        <p>{describeProviderCheck(shipment)}</p>
      </PanelNote>
    );
  }
  const failure = getEnvios99GuideFailure(shipment);
  if (!failure) return null;
  // An empty `status` or `code` drops its sentence. With the code "E1" and no status, the text
  // starts at "Codigo: E1." and goes on with `message`.
  const { status, code, message, hint, canRetry } = failure;
  return (
    <PanelNote tone="danger" title="No se pudo generar la guia">
      <p>
        {status && `Estado proveedor: ${status}. `}
        {code && `Codigo: ${code}. `}
        {message}
      </p>
      <p>{hint}</p>
      {!canRetry && <p className="font-semibold">Corrige los datos marcados antes de intentar de nuevo.</p>}
    </PanelNote>
  );
}
