/*
 * Lets the user pick a day and passes it to chooseSaleDate, closing only when that reports
 * success. Whether the profile may change the date alters just the texts here; the call is the
 * same for both cases. While it runs, neither closing nor a second submit gets through.
 */
import { useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import { toIsoDateText } from "../../../ui/controls/calendarDates";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { mayChangeSaleDate } from "../../sale/posDerived";
import { usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { chooseSaleDate } from "./saleDate";

/** Chooses the day of a sale that was made earlier and is entered only now. */
export function SaleDateDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const mayChange = usePosShell(({ settings }) => mayChangeSaleDate(settings));
  const [date, setDate] = useState(
    () => stores.shell.getState().settings.backdatedSaleDate || toIsoDateText(new Date()),
  );
  // The function itself is passed, so React calls it once per opening. Sending 2026-03-01 twice
  // from the same dialog repeats one id, while reopening the dialog starts with a new one.
  const [requestId] = useState(generateShortId);
  const [isSaving, setIsSaving] = useState(false);
  const submit = async () => {
    if (isSaving) return;
    // Reset in finally, so a call that throws doesn't leave the dialog locked, as closing is
    // blocked while this is true.
    setIsSaving(true);
    // Each day has a request of its own, which stays the same when it is sent again.
    const isDone = await chooseSaleDate(stores, date, `${requestId}-${date}`).finally(() => setIsSaving(false));
    // Without success the dialog stays open with the chosen date, ready to be sent again.
    if (isDone) onClose();
  };
  return (
    <FormDialog
      title="Cambiar fecha de venta"
      maxWidth="sm:max-w-md"
      submitLabel={mayChange ? "Aplicar fecha" : "Solicitar"}
      isSaving={isSaving}
      onSubmit={submit}
      onClose={() => !isSaving && onClose()}
    >
      <p className="rounded-control bg-bad-ground px-3 py-2 text-bad text-small">
        La fecha seleccionada se usara como fecha operativa de la venta o pedido. Quorvi conserva la fecha real de
        ingreso para auditoria.
      </p>
      {!mayChange && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
          Tu perfil necesita autorizacion administrativa para aplicar esta fecha. Al continuar se enviara una solicitud.
        </p>
      )}
      <LabelledField label="Fecha de venta">
        <QuorviDateField
          modalTitle="Fecha de venta"
          backLayerId="pos:sale-date"
          backLayerLabel="Fecha de venta"
          clearable={false}
          value={date}
          onChange={setDate}
        />
      </LabelledField>
    </FormDialog>
  );
}
