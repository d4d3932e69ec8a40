import { useState } from "react";
import { readDueDate } from "../../../sales/records/orderAgreement";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { OrderHeading } from "./OrderHeading";
import type { ChangeDialogProps } from "./StatusDialog";

/** Promises an order for a day. */
export function DueDateDialog({ order, changes, onClose }: ChangeDialogProps) {
  const [dueDate, setDueDate] = useState(() => readDueDate(order));
  const save = async () => {
    if (await changes.setDueDate(order, dueDate)) onClose();
  };
  return (
    <FormDialog
      tellsFaults
      title="Vencimiento del encargo"
      backLayerId="custom-orders:due-date-assignment"
      backLayerLabel="Vencimiento del encargo"
      backLayerPriority={900}
      onSubmit={save}
      onClose={onClose}
    >
      <OrderHeading order={order} separator=" - " showNotification={changes.showNotification} />
      <LabelledField label="Fecha de vencimiento">
        <QuorviDateField
          required
          placeholder="Sin fecha"
          modalTitle="Fecha de vencimiento"
          backLayerId="custom-orders:due-date-picker"
          backLayerLabel="Fecha de vencimiento"
          value={dueDate}
          onChange={setDueDate}
        />
      </LabelledField>
    </FormDialog>
  );
}
