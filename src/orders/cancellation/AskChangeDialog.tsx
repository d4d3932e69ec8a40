/*
 * Collects an observation about a paid sale and sends it to the administrators as a request to
 * delete or to edit that sale. The action it was opened for picks the title, the explanation and
 * the example in the text field. The submit button and the additional edit button both run `ask`,
 * which looks the sale up, blocks closing while it waits and closes the dialog once the request
 * has succeeded.
 */
import { useState } from "react";
import { generateShortId } from "../../core/rules/codes";
import { formatMoney } from "../../core/rules/money";
import { firstText, toText } from "../../core/rules/text";
import {
  type AdjustmentRequest,
  type AdjustmentShell,
  askForAdjustment,
} from "../../pos/commit/corrections/adjustmentRequest";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { FormDialog } from "../../ui/modal/FormDialog";
import type { CancellationShell } from "./cancellationShell";

type RequestedAction = AdjustmentRequest["requestedAction"];

/** What somebody wants to have done with a completed sale. */
export interface WantedChange {
  entry: OrderListEntry;
  requestedAction: RequestedAction;
}

interface AskChangeDialogProps extends WantedChange {
  shell: Pick<CancellationShell, "data"> & AdjustmentShell;
  /** True if the cart can take the sale. */
  isEditable: boolean;
  onClose: () => void;
}

/**
 * The keys are the values of `requestedAction`. A further action needs a text here and in
 * `EXPLANATIONS`, and an id of its own in the dialog.
 */
const TITLES = { edit: "Pedir edición", delete: "Pedir eliminación" };
const EXPLANATIONS = {
  edit: "Esta venta ya está cobrada. Si un administrador está de acuerdo, la cambias una vez desde tu lista del día.",
  delete:
    "Esta venta ya está cobrada. Un administrador decide si se elimina; hasta entonces sigue contando en la caja.",
};

/**
 * Asks the administrators to delete a completed sale, or to let it be changed, for people who may not do that alone. Another
 * size needs no deletion: whoever came for one can ask for the change instead.
 */
export function AskChangeDialog({ entry, requestedAction, shell, isEditable, onClose }: AskChangeDialogProps) {
  const [observation, setObservation] = useState("");
  const [isSending, setIsSending] = useState(false);
  // Sent again after a lost answer, it is still one request.
  const [ids] = useState(() => ({ edit: generateShortId(), delete: generateShortId() }));
  // Takes the action as an argument instead of reading the prop, because a dialog opened for a
  // deletion can also send an edit.
  const ask = async (wanted: RequestedAction) => {
    const saleId = toText(entry.saleId);
    // A sale that isn't among the loaded ones is described by its list entry. The entry's own id
    // is replaced by the sale's, so the request names the sale either way.
    const transaction = shell.data.allSales.find((sale) => sale.id === saleId) ?? { ...entry, id: saleId };
    setIsSending(true);
    // Deletion and edit have separate ids: pressing the same button again repeats one request,
    // while changing over to the other action makes a new one.
    const request = { id: ids[wanted], transaction, requestedAction: wanted, observation };
    const isSent = await askForAdjustment(shell, request);
    setIsSending(false);
    // After a failure the dialog stays open with the observation as written, so the same button
    // can be pressed again.
    if (isSent) onClose();
  };
  const title = TITLES[requestedAction];
  // When the dialog was opened for an edit, the submit button already asks for that, so a second
  // button would do the same.
  const offersEdit = isEditable && requestedAction === "delete";
  return (
    <FormDialog
      tellsFaults
      title={title}
      onClose={() => !isSending && onClose()}
      onSubmit={() => ask(requestedAction)}
      submitLabel={title}
      isSaving={isSending}
      backLayerId="orders:ask-change"
      backLayerLabel={title}
      backLayerPriority={950}
    >
      <p>{EXPLANATIONS[requestedAction]}</p>
      <AmountLine label={firstText(entry.orderNumber, entry.id)} className="font-semibold">
        {formatMoney(entry.total)}
      </AmountLine>
      <QuorviTextArea
        required
        autoFocus
        id="order-change-observation"
        label="Observación para el administrador"
        rows={3}
        placeholder={
          requestedAction === "edit" ? "Ej: se lleva otra talla..." : "Ej: cobro duplicado, error de registro..."
        }
        value={observation}
        onChange={({ target }) => setObservation(target.value)}
      />
      {offersEdit && (
        <div className="flex items-center gap-3">
          <p className="min-w-0 grow text-muted">¿Solo cambia una talla o una cantidad?</p>
          <QuorviSecondaryButton className="shrink-0" disabled={isSending} onClick={() => ask("edit")}>
            {TITLES.edit}
          </QuorviSecondaryButton>
        </div>
      )}
    </FormDialog>
  );
}
