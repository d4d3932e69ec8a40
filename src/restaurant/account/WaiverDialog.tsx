/*
 * Asks for a reason and then reports the whole balance of one check as not to be charged. The
 * amount can't be edited: it is the check's balance, and it is compared with the person's limit
 * before the form can be submitted. The dialog closes itself when the waiver succeeds, and after a
 * failure it stays open with the reason still typed.
 */
import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { FormDialog } from "../../ui/modal/FormDialog";
import type { CheckWaiver } from "./accountActionTypes";
import { DISCOUNT_TOO_HIGH, isWaiverTooHigh } from "./discountLimit";
import type { RestaurantAccount } from "./restaurantAccount";

interface WaiverDialogProps {
  /**
   * The whole account is needed because the limit is a percentage of it, and not of the single
   * check.
   */
  account: RestaurantAccount;
  check: { id: string; balanceDue: number };
  /** The percentage of the account that this person may leave uncharged. */
  limit: number;
  /**
   * While true, the close button is hidden and requests to close are ignored, so the dialog
   * outlasts the request.
   */
  busy: boolean;
  onWaive: (waiver: CheckWaiver) => Promise<boolean>;
  onClose: () => void;
}

/** What a check still owes, and nobody will pay: its guests have left, or had a cold dish. */
export function WaiverDialog({ account, check, limit, busy, onWaive, onClose }: WaiverDialogProps) {
  const [reason, setReason] = useState("");
  const { id: checkId, balanceDue: amount } = check;
  const isTooHigh = isWaiverTooHigh(account, amount, limit);
  // The form requires a reason that isn't blank, so the trimmed text sent here has content.
  const submit = async () => {
    if (await onWaive({ checkId, amount, reason: reason.trim() })) onClose();
  };
  return (
    <FormDialog
      title="No se cobrará"
      maxWidth="sm:max-w-md"
      zIndex="z-310"
      backLayerId="restaurant:account:waiver"
      backLayerPriority={960}
      submitLabel="Confirmar"
      isDangerous
      isSaving={busy}
      hideCloseButton={busy}
      canSubmit={!isTooHigh && reason.trim() !== ""}
      fault={isTooHigh ? DISCOUNT_TOO_HIGH : ""}
      onSubmit={submit}
      onClose={() => !busy && onClose()}
    >
      <p className="text-muted">
        Quedan sin cobrar {formatMoney(amount)}. Los pagos registrados
        {account.checks.length > 1 && " y las demás cuentas"} no cambian.
      </p>
      <QuorviTextArea
        label="Motivo"
        required
        rows={3}
        maxLength={240}
        value={reason}
        onChange={({ target }) => setReason(target.value)}
      />
    </FormDialog>
  );
}
