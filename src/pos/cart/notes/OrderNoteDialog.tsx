/*
 * Edits a draft of the order's note and passes it to saveOrderNote, which trims and stores it and
 * closes the dialog through the store. Typing changes only local state, so closing without saving
 * leaves the stored note as it was.
 */
import { useState } from "react";
import { QuorviTextArea } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { usePosStores } from "../../state/PosSaleProvider";
import { LONGEST_ORDER_NOTE, saveOrderNote } from "./orderNote";

/** A note for whoever prepares or hands over the order. */
export function OrderNoteDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  // Read once when the dialog opens and not subscribed to, so a later change in the store doesn't
  // overwrite the draft.
  const [text, setText] = useState(() => stores.sale.getState().orderNote);
  return (
    <FormDialog
      onClose={onClose}
      onSubmit={() => saveOrderNote(stores, text)}
      title="Añadir nota"
      maxWidth="sm:max-w-md"
      backLayerId="pos:order-note"
      backLayerLabel="Nota del pedido"
    >
      <QuorviTextArea
        autoFocus
        id="pos-order-note"
        label="Nota para este pedido"
        hint={`${text.length}/${LONGEST_ORDER_NOTE}`}
        rows={5}
        maxLength={LONGEST_ORDER_NOTE}
        placeholder="Ej. Cliente abona hoy y recoge al terminar el encargo."
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
    </FormDialog>
  );
}
