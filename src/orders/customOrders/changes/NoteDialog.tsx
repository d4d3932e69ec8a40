import { useState } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { getTillNote } from "../../../sales/records/orderAgreement";
import { FIELD_STYLE } from "../../../ui/controls/fieldStyle";
import { QuorviBufferedTextarea } from "../../../ui/controls/QuorviBufferedTextarea";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { OrderHeading } from "./OrderHeading";
import type { ChangeDialogProps } from "./StatusDialog";

/** A note on the order that only the shop reads. */
export function NoteDialog({ order, changes, onClose }: ChangeDialogProps) {
  const [opened] = useState(order);
  const [note, setNote] = useState(() => toText(toFields(order.customOrder).note).trim());
  const tillNote = getTillNote(order);
  const save = async () => {
    if (await changes.saveNote(opened, note)) onClose();
  };
  return (
    <FormDialog title="Nota del encargo" backLayerId="custom-orders:note" onSubmit={save} onClose={onClose}>
      <OrderHeading order={order} showNotification={changes.showNotification} />
      {tillNote && <p className="wrap-anywhere whitespace-pre-line text-small">Ya anotado: {tillNote}</p>}
      <QuorviBufferedTextarea
        autoFocus
        aria-label="Nota del encargo"
        rows={5}
        placeholder="Escribe una nota interna del encargo"
        value={note}
        onChange={({ target }) => setNote(target.value)}
        className={`py-2 ${FIELD_STYLE}`}
      />
    </FormDialog>
  );
}
