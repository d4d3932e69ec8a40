import { useState } from "react";
import { generateShortId } from "../../core/rules/codes";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { requestSaleAdjustment } from "../commit/adjustmentRequest";
import type { TodayTransaction } from "../records/todayTransactions";
import { usePosStores } from "../state/PosSaleProvider";

/** Each text can ask for either, once: sent again after a lost answer, it is still the same request. */
const write = (observation: string) => ({ observation, edit: generateShortId(), delete: generateShortId() });

/** For who may not correct it alone. */
export function AdjustmentForm({ transaction }: { transaction: TodayTransaction }) {
  const stores = usePosStores();
  const [draft, setDraft] = useState(() => write(""));
  const ask = async (requestedAction: "edit" | "delete") => {
    const { observation, [requestedAction]: id } = draft;
    const isSent = await requestSaleAdjustment(stores, { id, transaction, requestedAction, observation });
    if (isSent) setDraft(write(""));
  };
  return (
    <div className="grid grid-cols-2 gap-2">
      <QuorviTextArea
        id={`observation-${transaction.id}`}
        aria-label="Observación para el administrador"
        placeholder="Observación para el administrador"
        rows={2}
        value={draft.observation}
        onChange={({ target }) => setDraft(write(target.value))}
        className="col-span-2"
      />
      <QuorviSecondaryButton onClick={() => ask("edit")}>Pedir edición</QuorviSecondaryButton>
      <QuorviPrimaryButton onClick={() => ask("delete")} className="bg-bad-ground text-bad">
        Pedir eliminación
      </QuorviPrimaryButton>
    </div>
  );
}
