import { generateShortId } from "../../core/rules/codes";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { requestSaleAdjustment } from "../commit/corrections/adjustmentRequest";
import type { AdjustmentDraft } from "../sale/posSaleState";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import type { TodayTransaction } from "./todayTransactions";

/** Asks for a correction, for people who may not make it alone. */
export function AdjustmentForm({ transaction }: { transaction: TodayTransaction }) {
  const stores = usePosStores();
  const { id } = transaction;
  // A store without a cart voids a sale, and types it anew.
  const hasCart = usePosShell(({ settings }) => settings.inventoryEnabled);
  const draft = usePosSale(({ adjustmentDrafts }) => adjustmentDrafts[id]);
  const keepDraft = (changed?: AdjustmentDraft) =>
    stores.sale.setState(({ adjustmentDrafts }) => ({ adjustmentDrafts: { ...adjustmentDrafts, [id]: changed } }));
  const write = (observation: string) => keepDraft({ observation, edit: generateShortId(), delete: generateShortId() });
  const ask = async (requestedAction: "edit" | "delete") => {
    const { observation = "", [requestedAction]: requestId = "" } = draft ?? {};
    const isSent = await requestSaleAdjustment(stores, { id: requestId, transaction, requestedAction, observation });
    // Somebody may have written more while waiting for the answer.
    if (isSent && stores.sale.getState().adjustmentDrafts[id] === draft) keepDraft();
  };
  return (
    <div className="grid grid-cols-2 gap-2">
      <QuorviTextArea
        id={`observation-${id}`}
        aria-label="Observación para el administrador"
        placeholder="Observación para el administrador"
        rows={2}
        value={draft?.observation ?? ""}
        onChange={({ target }) => write(target.value)}
        className="col-span-2"
      />
      {hasCart && <QuorviSecondaryButton onClick={() => ask("edit")}>Pedir edición</QuorviSecondaryButton>}
      <QuorviPrimaryButton onClick={() => ask("delete")} className="bg-bad-ground text-bad">
        Pedir eliminación
      </QuorviPrimaryButton>
    </div>
  );
}
