import { Plus } from "lucide-react";
import { useState } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { addTask, normalizeMadeToOrderChecklist } from "../../../goods/model/madeToOrderChecklist";
import { TaskList } from "../../../inventory/editor/form/TaskList";
import { getTillNote } from "../../../sales/records/orderAgreement";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviBufferedTextarea } from "../../../ui/controls/QuorviBufferedTextarea";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { usePosSale, usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { type CustomOrderDetails, mayBeTakenAlong, saveCustomOrderDetails } from "./customOrderFollowUp";

/** Asks after a sale for what the workshop has to know of it. The receipt goes first: its customer waits. */
export function CustomOrderDetailsDialog() {
  const { sale } = usePosStores();
  const order = usePosSale(({ customOrderFollowUp, pendingReceipt }) => (pendingReceipt ? null : customOrderFollowUp));
  return (
    <QuorviModal
      isOpen={order !== null}
      onClose={() => sale.setState({ customOrderFollowUp: null })}
      title="Detalles del encargo"
      maxWidth="sm:max-w-2xl"
      mobileFull
      backLayerId="pos:custom-order-follow-up"
      // Lower than the calendar that opens from it.
      backLayerPriority={900}
    >
      {order && <DetailsForm key={order.id} order={order} />}
    </QuorviModal>
  );
}

const CHECKLIST = "pos-custom-order-follow-up-checklist";

function DetailsForm({ order }: { order: OrderRecord }) {
  const stores = usePosStores();
  const showNotification = usePosShell(({ actions }) => actions.showNotification);
  const [details, setDetails] = useState<CustomOrderDetails>(() => {
    const { note, dueDate, checklist } = toFields(order.customOrder);
    return { note: toText(note), dueDate: toText(dueDate), checklist: normalizeMadeToOrderChecklist(checklist) };
  });
  const updateCustomOrderDetails = (changes: Partial<CustomOrderDetails>) =>
    setDetails((current) => ({ ...current, ...changes }));
  const { note, dueDate, checklist } = details;
  const tillNote = getTillNote({ ...order });
  return (
    <div data-quorvi-update-block="true" className="flex min-h-full flex-col gap-4">
      <section className="rounded-card border border-line p-3">
        <p className="text-muted text-small">Pedido</p>
        <CopyableOrderNumber
          as="h3"
          value={order.orderNumber}
          showNotification={showNotification}
          className="font-semibold text-input tabular-nums wrap-anywhere"
        />
        <p className="text-muted text-small">
          Este pedido contiene productos por encargo. Puedes completar detalles ahora o hacerlo luego en Estado de
          encargos.
        </p>
        {mayBeTakenAlong(order) && (
          <QuorviSecondaryButton
            className="mt-2"
            onClick={() => saveCustomOrderDetails(stores, details, { isTaken: true })}
          >
            Ya se lo llevó
          </QuorviSecondaryButton>
        )}
      </section>
      {tillNote && <p className="wrap-anywhere whitespace-pre-line text-small">Ya anotado: {tillNote}</p>}
      <LabelledField label="Nota del encargo">
        <QuorviBufferedTextarea
          aria-label="Nota del encargo"
          rows={3}
          placeholder="Ej: medidas, colores, instrucciones del cliente..."
          value={note}
          onChange={({ target }) => updateCustomOrderDetails({ note: target.value })}
          className={`py-2 ${FIELD_STYLE}`}
        />
      </LabelledField>
      <div className="grid items-end gap-3 sm:grid-cols-2">
        <LabelledField label="Fecha de vencimiento">
          <QuorviDateField
            placeholder="Sin fecha"
            modalTitle="Fecha de vencimiento"
            backLayerId="pos:custom-order-due-date"
            backLayerLabel="Fecha del encargo"
            value={dueDate}
            onChange={(day) => updateCustomOrderDetails({ dueDate: day })}
          />
        </LabelledField>
        <QuorviSecondaryButton icon={Plus} onClick={() => updateCustomOrderDetails({ checklist: addTask(checklist) })}>
          Agregar tarea
        </QuorviSecondaryButton>
      </div>
      {checklist.length > 0 && (
        <section aria-label="Checklist" className="flex flex-col gap-2 rounded-card border border-line p-3">
          <h3 className="font-medium">Checklist</h3>
          <p className="text-muted text-small">Arrastra desde los puntos para ordenar.</p>
          <TaskList
            listId={CHECKLIST}
            tasks={checklist}
            change={(tasks) => updateCustomOrderDetails({ checklist: tasks })}
            placeholder="Tarea del encargo"
          />
        </section>
      )}
      <ModalActions className="mt-auto">
        <QuorviSecondaryButton onClick={() => saveCustomOrderDetails(stores, details, { omit: true })}>
          Completar despues
        </QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => saveCustomOrderDetails(stores, details)}>
          Guardar detalles
        </QuorviPrimaryButton>
      </ModalActions>
    </div>
  );
}
